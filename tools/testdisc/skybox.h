// Adds a sky to a level of the test disc: a dome around the camera.
#pragma once
#include "materials.h"
#include "payload.h"

struct SkyStyle {  // ways to store a sky; a player's disc may have any of them
    u32 form;      // order and sizes of the fields in a stored sky; 0: as in `Skybox`
    // `cornerWays`, `depthWays`: corners and depths are offsets in bytes, not indices; `emptyPart`: one part of the sky has no triangles
    bool cornerWays, depthWays, emptyPart;
    u16 spare;  // value for the unused fields of the sky
};
extern SkyStyle g_skyStyle;

At<u32> Skybox_Add(Payload& payload, const Theme& theme);
