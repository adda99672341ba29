#include "game/draw/model/model_vertex.h"

#include "core/ids/object.h"
#include "game/draw/level_format.h"
#include "game/draw/model_modes.h"
#include "game/draw/view_setup.h"
#include "game/engine/geom_lib.h"

#include <cstring>

ScreenTriangle Gte_ScreenTriangle() {
    ScreenTriangle out;
    for (int i = 0; i < 3; ++i) {
        out.xy[i] = gte.sxy[i];
        out.depth[i] = gte.sz[i + 1];
        out.precise[i] = PreciseFifo[i];
    }
    return out;
}

void Gte_SetScreenTriangle(const ScreenTriangle& triangle) {
    for (int i = 0; i < 3; ++i) {
        gte.sxy[i] = triangle.xy[i];
        gte.sz[i + 1] = triangle.depth[i];
        PreciseFifo[i] = triangle.precise[i];
    }
}

// --- out of the frame ---

namespace {
constexpr i32 StepSize = 4;  // of a vertex coordinate

SVec3 vertexOf(const ModelFrame& frame, i32 number) {
    const u8* const step = reinterpret_cast<const u8*>(&frame) + frame.verticesAt + 3 * number;
    return {i16(frame.origin[0] + step[0]), i16(frame.origin[1] + step[1]), i16(frame.origin[2] + step[2])};
}

SVec3 scaled(const SVec3& a, const SVec3& b) {  // the mean of both
    constexpr i32 Half = StepSize / 2;
    return {i16((a.x + b.x) * Half), i16((a.y + b.y) * Half), i16((a.z + b.z) * Half)};
}

SVec3 toWorldAxes(const SVec3& position) {
    GeomLib_LoadVertex(0, position);
    Gte_Execute(GteCommand::LightV0);
    return {gte.ir[1], gte.ir[2], gte.ir[3]};
}

SVec3 nextVertex(ModelDrawContext& context) {
    const InstanceView& view = *context.view;
    const u32 mode = view.vertexMode;
    const bool between = (mode == ModelMode::Between || mode == ModelMode::UprightBetween) && view.nextFrame;
    const i32 number = context.vertexCount++;
    const SVec3 vertex = vertexOf(*view.frame, number);
    const SVec3 position = scaled(vertex, between ? vertexOf(*view.nextFrame, number) : vertex);
    return mode == ModelMode::UprightFrame || mode == ModelMode::UprightBetween ? toWorldAxes(position) : position;
}
}  // namespace

StripVertex ModelVertex_Fetch(ModelDrawContext& context, u32 command) {
    SVec3& held = context.stack[command >> 16 & 0xFF];
    if (!(command & ModelCommand::OldVertex)) held = nextVertex(context);
    // No light falls on models: the lit colours are the plain ones.
    return {held, Model_ColourWord(context.view->colours, command & ~ModelCommand::LitColours)};
}

// --- into the view ---

void Model_ProjectWindow(const ModelDrawContext& context) {
    for (int i = 0; i < 3; ++i) GeomLib_LoadVertex(i, context.corner[i].position);
    Gte_Execute(GteCommand::RTPT);
}

// The next projection moves all points on by one: the fan's first one has to be in the middle before.
static void keepFirstPoint() {
    gte.sxy[1] = gte.sxy[0];
    gte.sz[2] = gte.sz[1];
    PreciseFifo[1] = PreciseFifo[0];
}

void Model_ProjectNextVertex(const ModelDrawContext& context, bool fan) {
    if (fan) keepFirstPoint();
    GeomLib_LoadVertex(0, context.corner[2].position);
    Gte_Execute(GteCommand::RTPS);
}

SVec3 Model_Mirror(const ModelDrawContext& context, const SVec3& position) {
    return {position.x, i16(2 * context.view->spriteHeight - position.y), position.z};
}

void Model_ProjectWindowReflected(ModelDrawContext& context) {
    for (int i = 0; i < 3; ++i) GeomLib_LoadVertex(i, Model_Mirror(context, context.corner[i].position));
    Gte_Execute(GteCommand::RTPT);
    context.mirrored = Gte_ScreenTriangle();
}

void Model_ProjectNextVertexReflected(ModelDrawContext& context, bool fan) {
    Gte_SetScreenTriangle(context.mirrored);
    if (fan) keepFirstPoint();
    GeomLib_LoadVertex(0, Model_Mirror(context, context.corner[2].position));
    Gte_Execute(GteCommand::RTPS);
    context.mirrored = Gte_ScreenTriangle();
}

// --- seen or not ---

static bool isMover(const Instance& instance) { return instance.definition && std::memcmp(instance.definition->tag, "CMov", 4) == 0; }

// The points tell by their signs, y and x in one word.
static bool isOffScreen(const CameraView& camera) {
    constexpr u32 Signs = 0x80008000;
    const u32 limit = u32(camera.height) << 16 | u16(camera.width);
    const u32 a = gte.sxy[0].word, b = gte.sxy[1].word, c = gte.sxy[2].word;
    return (~((a - limit) | (b - limit) | (c - limit)) | (a & b & c)) & Signs;
}

bool Model_TriangleVisible(const ModelDrawContext& context, u32 command, Facing facing, u32& slot) {
    if (!gte.sz[1] || !gte.sz[2] || !gte.sz[3]) return false;  // behind the eye
    if (gte.flag & GteFlag::Depth) return false;
    if ((gte.flag & GteFlag::Divide) && isMover(*context.instance)) return false;
    if (command & ModelCommand::TestBackface) {
        Gte_Execute(GteCommand::NCLIP);
        const i32 side = i16(u16(context.view->flags) ^ (facing == Facing::Mirrored ? ids::InstanceFlag::Mirrored : 0));
        if (!gte.mac[0] || (gte.mac[0] ^ i32(command << 2) ^ side) < 0) return false;
    }
    Gte_Execute(GteCommand::AVSZ3);
    slot = u32(gte.mac[0]) >> 17;
    return !isOffScreen(*context.camera);
}
