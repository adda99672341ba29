// Ways to draw an instance. Save states contain these numbers, so the values must stay the same.
#pragma once
#include "core/types.h"

namespace ModelMode {

// Values of InstanceView::renderFunction.
enum Function : u32 {
    Plain = 0x8006BBC0,
    Strips = 0x8006A52C,      // the usual way; moving scenery (tag CMov) is cut where it comes too near to the camera
    Scene = 0x8006A6B8,       // wings of doors; drawn like Strips
    CutAtWater = 0x8006B030,  // cut at the height of the water; Instance::textureMode chooses how both parts look
    Reflected = 0x8006C9C4,   // the whole model, and below splitHeight its mirror image
};

// Values of InstanceView::vertexMode. Between: the mean of two frames. Upright: turned to the world's axes.
enum Vertices : u32 { Frame = 0x8006A8E0, Between = 0x8006B24C, UprightFrame = 0x8006BF30, UprightBetween = 0x8006CDEC };

// Values of Instance::renderMode.
enum Render : u32 {
    StandardByCommand = 0x8006AD6C,  // the triangle's command chooses between `otBase` and `otBaseReflected`
    Standard = 0x8006AD88,
    Shiny = 0x8006AE90,
    ShinyGlass = 0x8006C778,  // the background can be seen through the model
    DepthFaded = 0x8006B968,  // fades to Instance::colour near the camera; the nearest triangles aren't drawn
    Clamped = 0x8006BAD0,
    Ghostly = 0x8006D670,  // the higher Instance::fade, the more transparent
};

// Values of Instance::textureMode: look of the parts above and below the water line. Instance::colourShift chooses the part for OneSide and Shimmer.
enum CutLook : u32 { DarkBelow = 0x8006D55C, OnlyBelow = 0x8006D588, OneSide = 0x8006D59C, Shimmer = 0x8006D5B8 };

// Values of Instance::splitColourMode: colour at the water line.
enum CutColour : u32 { Blended = 0x8006D428, WhiteLine = 0x8006D404 };

}  // namespace ModelMode
