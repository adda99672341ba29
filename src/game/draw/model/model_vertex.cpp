/*
 * Turns a model's strip commands into projected corners and decides whether a triangle is drawn.
 * ModelVertex_Fetch reads a new vertex or takes an old one from the context's stack; a load
 * function then puts three corners into the geometry unit, and Model_TriangleVisible tests what
 * the unit holds. Projecting anything between loading and testing would replace those points and
 * their error flags.
 */
#include "game/draw/model/model_vertex.h"

#include "core/ids/object.h"
#include "game/draw/model_modes.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/geom_lib.h"
#include "game/engine/view/view_setup.h"

#include <cstring>

void Gte_NewestPoint(ProjectedPoint& out) {
    out.precise = PreciseFifo[2];
    out.xy = gte.sxy[2];
    out.depth = gte.sz[3];
}

void Gte_SetPoint(int number, const ProjectedPoint& point) {
    gte.sxy[number] = point.xy;
    // The unit has one more depth register than screen points, so point n has its depth in sz[n +
    // 1].
    gte.sz[number + 1] = u16(point.depth);
    PreciseFifo[number] = point.precise;
}

namespace {
constexpr i32 StepSize = 4;  // a stored vertex coordinate counts steps of this size

SVec3 scaled(const SVec3& a, const SVec3& b) {  // the mean of both, times StepSize
    // 10 and 13 give 23 * 2 = 46, which is 11.5 steps of 4, so the half step isn't lost. Two equal
    // inputs give the plain value times 4.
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
    const SVec3 vertex = context.now.next(), position = scaled(vertex, between ? context.next.next() : vertex);
    return mode == ModelMode::UprightFrame || mode == ModelMode::UprightBetween ? toWorldAxes(position) : position;
}

void project(const SVec3& position) {
    GeomLib_LoadVertex(0, position);
    Gte_Execute(GteCommand::RTPS);
}

void takeNext(ModelDrawContext& context, StripVertex& out) {
    const SVec3 position = nextVertex(context);
    project(position);
    out.position = position;
    Gte_NewestPoint(out.screen);
    // The next projection overwrites the flags, so they are kept with the vertex for its later
    // uses.
    out.flag = gte.flag;
}
}  // namespace

void ModelVertex_Fetch(ModelDrawContext& context, u32 command, StripVertex& out) {
    StripVertex& held = context.stack[command >> 16 & 0xFF];
    if (command & ModelCommand::OldVertex) {
        out = held;
    } else {
        takeNext(context, out);
        held = out;
    }
    // Lit colours have no table, so the plain colours are used.
    out.colour = Model_ColourWord(context.view->colours, command & ~ModelCommand::LitColours);
}

// The first triangle of a strip takes the errors of all corners, a later triangle those of its newest corner.
static u32 flagsOf(const ModelDrawContext& context, const u32 (&flag)[3]) { return context.stripCount == 3 ? flag[0] | flag[1] | flag[2] : flag[2]; }

void Model_LoadTriangle(const ModelDrawContext& context) {
    const auto& corner = context.corner;
    for (int i = 0; i < 3; ++i) Gte_SetPoint(i, corner[i]->screen);
    // Setting the points directly raises no flags, so the stored ones are put back for
    // Model_TriangleVisible.
    gte.flag = flagsOf(context, {corner[0]->flag, corner[1]->flag, corner[2]->flag});
}

SVec3 Model_Mirror(const ModelDrawContext& context, const SVec3& position) {
    return {position.x, i16(2 * context.view->spriteHeight - position.y), position.z};
}

void Model_LoadMirroredTriangle(const ModelDrawContext& context) {
    u32 flag[3];
    for (int i = 0; i < 3; ++i) {
        project(Model_Mirror(context, context.corner[i]->position));
        flag[i] = gte.flag;
    }
    gte.flag = flagsOf(context, flag);
}

static bool isMover(const Instance& instance) { return instance.definition && std::memcmp(instance.definition->tag, "CMov", 4) == 0; }

// The signs of both halves of a word show the result for y and x together.
static bool isOffScreen(const CameraView& camera) {
    constexpr u32 Signs = 0x80008000;
    const u32 limit = u32(camera.height) << 16 | u16(camera.width);
    const u32 a = gte.sxy[0].word, b = gte.sxy[1].word, c = gte.sxy[2].word;
    // A half of `a - limit` is negative while that corner lies before the right or bottom edge.
    // With width 512 and x at 600, 520 and 700 no sign is set, so the inverted word reports off
    // screen; a & b & c does so when all three are negative.
    return (~((a - limit) | (b - limit) | (c - limit)) | (a & b & c)) & Signs;
}

bool Model_TriangleVisible(const ModelDrawContext& context, u32 command, Facing facing, u32& slot) {
    if (!gte.sz[1] || !gte.sz[2] || !gte.sz[3]) return false;  // a corner isn't in front of the camera
    if (gte.flag & GteFlag::Depth) return false;
    if ((gte.flag & GteFlag::Divide) && isMover(*context.instance)) return false;
    if (command & ModelCommand::TestBackface) {
        Gte_Execute(GteCommand::NCLIP);
        // XOR combines three signs: the triangle's winding, bit 29 of the command and bit 15 of
        // the flags. A negative result is a back face. A reflection reverses the winding, so its
        // flag is toggled. Zero area is dropped too.
        const i32 side = i16(u16(context.view->flags) ^ (facing == Facing::Mirrored ? ids::InstanceFlag::Mirrored : 0));
        if (!gte.mac[0] || (gte.mac[0] ^ i32(command << 2) ^ side) < 0) return false;
    }
    Gte_Execute(GteCommand::AVSZ3);
    // AVSZ3 overwrites mac[0], so the winding must be tested earlier. Shifting by 17 instead of
    // the unit's usual 12 makes a slot 32 depth units deep.
    slot = u32(gte.mac[0]) >> 17;
    return !isOffScreen(*context.camera);
}
