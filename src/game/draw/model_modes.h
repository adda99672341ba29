// Numbers for the ways to draw an instance: its triangles, its vertices, their colours, and the cut at the water. Save states contain these numbers, so their
// values must stay the same.
#pragma once
#include "core/types.h"

namespace ModelMode {

// InstanceView::renderFunction: how the model's triangles reach the screen.
enum Function : u32 {
    Plain = 0x8006BBC0,
    Strips = 0x8006A52C,      // the usual way; moving scenery (tag CMov) is cut where it reaches behind the camera
    Scene = 0x8006A6B8,       // wings of doors; drawn like Strips
    CutAtWater = 0x8006B030,  // cut at splitHeight, the height of the water; Instance::textureMode chooses how the parts above and below look
    Reflected = 0x8006C9C4,   // the whole model, and below splitHeight its mirror image
};

// InstanceView::vertexMode: source of the vertices. Between: the mean of two frames. Upright: first turned to the world's axes.
enum Vertices : u32 { Frame = 0x8006A8E0, Between = 0x8006B24C, UprightFrame = 0x8006BF30, UprightBetween = 0x8006CDEC };

// Instance::renderMode: look of the triangles.
enum Render : u32 {
    StandardByCommand = 0x8006AD6C,  // the triangle's command chooses one of the instance's two places in the ordering table
    Standard = 0x8006AD88,
    Shiny = 0x8006AE90,
    ShinyGlass = 0x8006C778,  // the background can be seen through the model
    DepthFaded = 0x8006B968,  // fades to Instance::colour near the camera; the nearest triangles aren't drawn
    Clamped = 0x8006BAD0,
    Ghostly = 0x8006D670,  // the higher Instance::fade, the more transparent
};

// Instance::textureMode: look of the pieces into which the water line cuts a model. OneSide draws only the pieces on one side, and Shimmer changes only those;
// Instance::colourShift chooses the side: 0 or more is below the line.
enum CutLook : u32 { DarkBelow = 0x8006D55C, OnlyBelow = 0x8006D588, OneSide = 0x8006D59C, Shimmer = 0x8006D5B8 };

// Instance::splitColourMode: colour of the new corners at the water line, either mixed from both ends of the cut edge or white.
enum CutColour : u32 { Blended = 0x8006D428, WhiteLine = 0x8006D404 };

}  // namespace ModelMode
