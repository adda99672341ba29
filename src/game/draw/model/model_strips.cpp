/*
 * Turns a model's command list into triangles and hands them to one of four draw steps: plain,
 * clipped near the camera, cut at the water, or drawn with a reflection. The walk keeps a window
 * of three corners that moves on with every vertex command. A draw step loads the corners into the
 * geometry unit, has the triangle described, and emits or cuts it while the unit still holds its
 * points. False comes back up from the output when the arena is full and ends the walk; a triangle
 * that can't be seen counts as success.
 */
#include "game/draw/model/model_strips.h"

#include "game/draw/model/model_triangle.h"
#include "game/draw/model/model_vertex.h"
#include "game/draw/model/near_clip.h"
#include "game/draw/model/water_cut.h"
#include "game/engine/view/view_setup.h"

#include <algorithm>

namespace {

// Rotates the pointers and not the vertices, so the new vertex overwrites the one that drops out.
// In a strip, corners A, B, C become B, C, D; in a fan they become A, C, D. The fan rule waits for
// three vertices, because the strip's first vertex reaches corner 0 only with the third.
void takeVertex(ModelDrawContext& context, u32 command) {
    auto& corner = context.corner;
    const bool keepFirst = (command & ModelCommand::Fan) && context.stripCount >= 3;
    std::rotate(corner + keepFirst, corner + keepFirst + 1, corner + 3);
    ModelVertex_Fetch(context, command, *corner[2]);
}

void setColours(ModelDrawContext& context, u32 command) {
    u32 colours[3];
    Model_LoadColourPair(colours, context.view->colours, command & ~3u);
    for (int i = 0; i < 3; ++i) context.corner[i]->colour = colours[i];
}

using DrawTriangle = bool(const ModelDrawContext&, u32 command);

// `stripCount` isn't reset here: it must be 0 on entry unless the first vertex command starts a
// new strip.
template <DrawTriangle Draw> bool walkStrips(ModelDrawContext& context) {
    constexpr int MostCommands = 0x10000;  // the command list of a damaged model may have no end
    for (int i = 0; i < 3; ++i) context.corner[i] = &context.newest[i];
    const u32* command = context.view->commandList + 1;
    for (int i = 0; i < MostCommands && *command != ModelCommand::End; ++i, ++command) {
        if (*command <= ModelCommand::LastColour) {
            setColours(context, *command);
            continue;
        }
        takeVertex(context, *command);
        if ((*command & ModelCommand::NewStrip) || !context.stripCount) {
            context.firstCommand = *command;
            context.stripCount = 1;
            continue;
        }
        if (++context.stripCount < 3) continue;
        // For vertices with commands c1 to c4, the first triangle is described by c1 and the
        // second by c4; c2 and c3 describe none.
        if (!Draw(context, context.stripCount == 3 ? context.firstCommand : *command)) return false;
    }
    return true;
}

// Fills `out` with the triangle's colours and texture. False: the triangle isn't drawn, for example since it can't be seen.
bool describe(const ModelDrawContext& context, u32 command, Facing facing, ModelTriangle& out) {
    if (!Model_TriangleVisible(context, command, facing, out.slot)) return false;
    const TextureFound texture = Model_FetchTextureLayout(context, command, out.texture);
    out.command = command;
    out.textured = texture == TextureFound::Yes;
    out.cut = false;
    out.mirrored = facing == Facing::Mirrored;
    for (int i = 0; i < 3; ++i) out.colour[i] = context.corner[i]->colour;
    return texture != TextureFound::Skip;
}

bool drawTriangle(const ModelDrawContext& context, u32 command) {
    ModelTriangle triangle;
    Model_LoadTriangle(context);
    return !describe(context, command, Facing::AsModelled, triangle) || Model_EmitTriangle(context, triangle);
}

bool drawNearTriangle(const ModelDrawContext& context, u32 command) {
    const NearClip clip = Model_ClipStripTriangle(context, command);
    return clip == NearClip::InFront ? drawTriangle(context, command) : clip == NearClip::Done;
}

bool cutAtWater(const ModelDrawContext& context, const ModelTriangle& triangle, Facing facing) {
    CutVertex corner[3];
    for (int i = 0; i < 3; ++i) {
        const SVec3& p = context.corner[i]->position;
        const SVec3 position = facing == Facing::Mirrored ? Model_Mirror(context, p) : p;
        // Reads the points and depths of the triangle loaded last, so nothing may be projected in
        // between. The depth queue has four entries, and the newest three are 1 to 3. The height
        // is 0 for a corner that lies exactly at `spriteHeight`.
        corner[i] = {position, 0, triangle.colour[i], context.view->spriteHeight - position.y, {PreciseFifo[i], gte.sxy[i], gte.sz[i + 1]}};
    }
    return Model_SplitTriangleAtWater(context, triangle, corner);
}

bool drawCutTriangle(const ModelDrawContext& context, u32 command) {
    ModelTriangle triangle{};
    Model_LoadTriangle(context);
    return !describe(context, command, Facing::AsModelled, triangle) || cutAtWater(context, triangle, Facing::AsModelled);
}

bool drawWithReflection(const ModelDrawContext& context, u32 command) {
    ModelTriangle triangle{};
    Model_LoadTriangle(context);
    // The upright triangle must be finished before the mirrored one is loaded, which replaces its
    // points in the geometry unit.
    if (describe(context, command, Facing::AsModelled, triangle) && !Model_EmitTriangle(context, triangle)) return false;

    Model_LoadMirroredTriangle(context);
    return !describe(context, command, Facing::Mirrored, triangle) || cutAtWater(context, triangle, Facing::Mirrored);
}
}  // namespace

bool Model_DrawStrips(ModelDrawContext& context) {
    context.nearDistance = Model_NearDistance(context);
    return context.nearDistance ? walkStrips<drawNearTriangle>(context) : walkStrips<drawTriangle>(context);
}

bool Model_DrawCutAtWater(ModelDrawContext& context) { return walkStrips<drawCutTriangle>(context); }
bool Model_DrawReflected(ModelDrawContext& context) { return walkStrips<drawWithReflection>(context); }
