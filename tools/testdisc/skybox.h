// A sky of eight parts around the camera.
#pragma once
#include "materials.h"
#include "payload.h"

struct SkyStyle {                           // ways to store a sky; nobody knows which a player's disc has
    u32 form;                               // order of the record's members; 0: as in Skybox
    bool cornerWays, depthWays, emptyPart;  // cornerWays, depthWays: distances in bytes in place of numbers; emptyPart: one part has no triangles
    u16 spare;                              // value of all flags whose meaning is unknown
};
extern SkyStyle g_skyStyle;

At<u32> Skybox_Add(Payload& payload, const Theme& theme);
