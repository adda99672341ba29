// What stands beside the tracks.
#pragma once
#include "mesh.h"

enum class Scenery : u8 {
    Tree,
    Pine,
    Palm,
    Rock,
    Post,
    Lamp,
    Stand,
    Gate,
    Sign,
    Column,
    Tent,
    Pad,
    Garage,
    Bush,
    Cactus,
    Balloon,
    Tower,
    Boat,
    Snowman,
    Torch,
    Tank,
    Show,
    ShowSide,
    Den,
    Logo,
    Count
};
const char* Scenery_Name(Scenery kind);
Mesh Scenery_Mesh(Scenery kind);
