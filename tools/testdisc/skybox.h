// Adds a sky to a level of the test disc: a dome around the camera, in eight parts.
#pragma once
#include "materials.h"
#include "payload.h"

struct SkyStyle {  // ways to store a sky; a player's disc may have any of them
    u32 form;      // order and sizes of the fields in a stored sky; 0: as in the struct Skybox
    // cornerWays: triangles store their corners as offsets in bytes, not as indices; depthWays: the same for their place in the drawing order; emptyPart: one
    // of the sky's eight parts has no triangles
    bool cornerWays, depthWays, emptyPart;
    u16 spare;  // value for the unused fields of the sky
};
extern SkyStyle g_skyStyle;

At<u32> Skybox_Add(Payload& payload, const Theme& theme);
