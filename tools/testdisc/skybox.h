// A sky of eight parts around the camera.
#pragma once
#include "materials.h"
#include "payload.h"

struct SkyStyle {                           // that nobody tells of a disc
    u32 form;                               // order of the record: 0 as Skybox
    bool cornerWays, depthWays, emptyPart;  // ways in bytes in place of numbers; one part without triangles
    u16 spare;                              // beside each vertex; flags that nobody knows
};
extern SkyStyle g_skyStyle;

At<u32> Skybox_Add(Payload& payload, const Theme& theme);
