// The routine numbers that the preparation of an instance stores and its drawing compares. Saved states hold them.
#pragma once
#include "core/types.h"

namespace ModelMode {

// InstanceView::renderFunction: how the triangles of the model reach the screen.
enum Function : u32 {
    Plain = 0x8006BBC0,
    Strips = 0x8006A52C,      // movers too near the camera are cut at the near plane
    Scene = 0x8006A6B8,       // door wings and scene objects
    CutAtWater = 0x8006B030,  // the part below the instance's splitHeight looks different
    Reflected = 0x8006C9C4,   // with its mirror image below splitHeight
};

// InstanceView::vertexMode: where a vertex comes from. Between: the mean of a frame and the next one. Upright: turned to the world's axes first.
enum Vertices : u32 { Frame = 0x8006A8E0, Between = 0x8006B24C, UprightFrame = 0x8006BF30, UprightBetween = 0x8006CDEC };

// Instance::renderMode: what a triangle becomes.
enum Render : u32 {
    StandardByCommand = 0x8006AD6C,  // the triangle's command picks one of the instance's two places in the ordering table
    Standard = 0x8006AD88,
    Shiny = 0x8006AE90,
    ShinyGlass = 0x8006C778,  // its far side shows through
    DepthFaded = 0x8006B968,  // black, then away, as it comes near
    Clamped = 0x8006BAD0,
    Ghostly = 0x8006D670,  // fades away with the instance's fade
};

// Instance::textureMode: what happens to pieces below the water line, or above it.
enum CutLook : u32 { DarkBelow = 0x8006D55C, OnlyBelow = 0x8006D588, OneSide = 0x8006D59C, Shimmer = 0x8006D5B8 };

// Instance::splitColourMode
enum CutColour : u32 { Blended = 0x8006D428, WhiteLine = 0x8006D404 };

}  // namespace ModelMode
