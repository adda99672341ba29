// Makes models of scenery.
#pragma once
#include "mesh.h"

// Numbers the kinds of scenery for the table of names and builders, which uses them as its index.
// A new kind needs its row at the same place there, and `Count` must stay last, since it gives
// their number.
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
    Raft,
    Crocodile,
    Ram,
    Hill,
    Pyramid,
    Spires,
    Mountain,
    Lighthouse,
    Maple,
    Windmill,
    Ribs,
    PipeArch,
    LightArch,
    Turret,
    Dish,
    Dome,
    Idol,
    Iceberg,
    Count
};
inline constexpr double RaftHalfWidth = 180, RaftHeight = 10;  // `RaftHeight`: height of a raft's deck above the water

const char* Scenery_Name(Scenery kind);
Mesh Scenery_Mesh(Scenery kind);
