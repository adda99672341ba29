// One instance on its way to one view: what the steps of its drawing share.
#pragma once
#include "game/draw/camera_view.h"
#include "game/draw/display_buffer.h"
#include "game/engine/instance.h"
#include "psx/gte/pgeo.h"

struct StripVertex {
    SVec3 position;
    u32 colour;  // of a shiny model: its normal, three signed bytes
};

struct ScreenTriangle {  // the three newest points of the geometry unit
    GteScreenXY xy[3];
    u16 depth[3];
    PreciseScreen precise[3];
};
ScreenTriangle Gte_ScreenTriangle();
void Gte_SetScreenTriangle(const ScreenTriangle& triangle);

struct ModelDrawContext {
    const Instance* instance;
    const InstanceView* view;
    const CameraView* camera;
    PrimArena* arena;
    u32 tintMode;  // mark of a crate, as texture pages have it

    SVec3 stack[256];       // vertices that later commands name again
    i32 vertexCount;        // taken from the frame
    i32 stripCount;         // vertices since the strip began
    u32 firstCommand;       // of the strip
    StripVertex corner[3];  // the newest vertices of the strip; a fan keeps the first
    i32 nearDistance;       // of the plane at which triangles are cut, 0 none
    ScreenTriangle mirrored;
};

// What an emitter gets, beside the three points in the geometry unit.
struct ModelTriangle {
    u32 command;
    u32 colour[3];
    bool textured, cut, mirrored;  // cut: a piece of one that met the water line
    u32 texture[3];                // as TextureLayout
    u32 slot;                      // depth in the ordering table
};
