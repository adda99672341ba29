// One instance on its way to one view: what the steps of its drawing share.
#pragma once
#include "game/engine/formats/frame_reader.h"
#include "game/engine/instance.h"
#include "game/engine/view/camera_view.h"
#include "game/engine/view/display_buffer.h"
#include "psx/gte/pgeo.h"

struct ProjectedPoint {  // a projected point, as the geometry unit gives it
    PreciseScreen precise;
    GteScreenXY xy;
    u32 depth;
};
void Gte_NewestPoint(ProjectedPoint& out);
void Gte_SetPoint(int number, const ProjectedPoint& point);  // one of the three newest, 2 the last

struct alignas(16) StripVertex {  // copied all the time, 16 bytes at once
    ProjectedPoint screen;
    u32 flag;  // of its projection
    SVec3 position;
    u32 colour;  // of a shiny model: its normal, three signed bytes
};

struct ModelDrawContext {
    const Instance* instance;
    const InstanceView* view;
    const CameraView* camera;
    PrimArena* arena;
    u32 tintMode;  // mark of a crate, as texture pages have it

    StripVertex stack[256];  // vertices that later commands name again, without their colours
    FrameReader now, next;   // the vertices of the frame, and of the one after it
    i32 stripCount;          // vertices since the strip began
    u32 firstCommand;        // of the strip
    StripVertex newest[3];
    StripVertex* corner[3];  // the newest vertices of the strip in their order; a fan keeps the first
    i32 nearDistance;        // of the plane at which triangles are cut, 0 none
};

// What an emitter gets, beside the three points in the geometry unit.
struct ModelTriangle {
    u32 command;
    u32 colour[3];
    bool textured, cut, mirrored;  // cut: a piece of one that met the water line
    u32 texture[3];                // as TextureLayout
    u32 slot;                      // depth in the ordering table
};
