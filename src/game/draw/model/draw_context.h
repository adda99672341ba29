// What the code that draws a model passes from step to step.
#pragma once
#include "game/engine/formats/frame_reader.h"
#include "game/engine/instance.h"
#include "game/engine/view/camera_view.h"
#include "game/engine/view/display_buffer.h"
#include "psx/gte/pgeo.h"

struct ProjectedPoint {
    PreciseScreen precise;
    GteScreenXY xy;
    u32 depth;
};
void Gte_NewestPoint(ProjectedPoint& out);
void Gte_SetPoint(int number, const ProjectedPoint& point);  // `number`: 0 to 2; 2 is the newest point

struct alignas(16) StripVertex {  // aligned for fast copies
    ProjectedPoint screen;
    u32 flag;  // errors of the projection, as bits of GteFlag
    SVec3 position;
    u32 colour;  // for a shiny model: the normal as three signed bytes
};

struct ModelDrawContext {
    const Instance* instance;
    const InstanceView* view;
    const CameraView* camera;
    PrimArena* arena;
    u32 tintMode;  // tint of an object that is an open check, in the form of a texture page word; 0: none

    StripVertex stack[256];  // vertices that later commands may reuse
    FrameReader now, next;   // next: used while the mean of two frames is drawn
    i32 stripCount;          // vertices since the strip began
    u32 firstCommand;        // command of the strip's first vertex, which describes the first triangle, too
    StripVertex newest[3];
    StripVertex* corner[3];  // corners of the triangle to draw; a fan keeps its first vertex
    i32 nearDistance;        // distance of the plane that cuts triangles near the camera; 0: there is no such plane
};

// The geometry unit holds the triangle's three points on the screen.
struct ModelTriangle {
    u32 command;
    u32 colour[3];
    bool textured, cut, mirrored;  // cut: the triangle has passed `Model_SplitTriangleAtWater`; mirrored: it belongs to a reflection
    u32 texture[3];                // words of the triangle's TextureLayout: texture coordinates, palette and page
    u32 slot;                      // depth of the triangle, counted in entries of an ordering table
};
