// What the code that draws a model passes from step to step: the object, the vertices read so far, and the next triangle.
#pragma once
#include "game/engine/formats/frame_reader.h"
#include "game/engine/instance.h"
#include "game/engine/view/camera_view.h"
#include "game/engine/view/display_buffer.h"
#include "psx/gte/pgeo.h"

struct ProjectedPoint {  // a point on the screen, as the geometry unit has calculated it
    PreciseScreen precise;
    GteScreenXY xy;
    u32 depth;
};
void Gte_NewestPoint(ProjectedPoint& out);
void Gte_SetPoint(int number, const ProjectedPoint& point);  // number: 0 to 2, 2 is the newest point

struct alignas(16) StripVertex {  // aligned for copies of 16 bytes, since vertices are copied very often
    ProjectedPoint screen;
    u32 flag;  // errors of the projection, such as a point behind the camera, as bits of GteFlag
    SVec3 position;
    u32 colour;  // for a shiny model: the normal as three signed bytes
};

struct ModelDrawContext {
    const Instance* instance;
    const InstanceView* view;
    const CameraView* camera;
    PrimArena* arena;
    u32 tintMode;  // tint of an object that is an open check, in the form of a texture page word; 0: none

    StripVertex stack[256];  // vertices that later commands may use again, with other colours
    FrameReader now, next;   // readers of the animation's present frame, and of the next one if the mean of both is drawn; otherwise `next` is out of date
    i32 stripCount;          // vertices since the strip began
    u32 firstCommand;        // command of the strip's first vertex, which describes the first triangle, too
    StripVertex newest[3];
    StripVertex* corner[3];  // corners of the next triangle: the strip's newest vertices; a fan keeps its first vertex
    i32 nearDistance;        // distance from the camera at which triangles are cut; 0: they aren't cut
};

// A triangle to draw. The geometry unit holds the triangle's three points on the screen.
struct ModelTriangle {
    u32 command;
    u32 colour[3];
    bool textured, cut, mirrored;  // cut: the triangle has passed `Model_SplitTriangleAtWater`; mirrored: it belongs to a reflection
    u32 texture[3];                // words of the triangle's TextureLayout: texture coordinates, palette and page
    u32 slot;                      // index of an entry in the instance's own ordering table
};
