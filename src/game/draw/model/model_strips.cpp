#include "game/draw/model/model_strips.h"

#include "game/draw/model/model_triangle.h"
#include "game/draw/model/model_vertex.h"
#include "game/draw/model/near_clip.h"
#include "game/draw/model/water_cut.h"
#include "game/draw/view_setup.h"

namespace {

// --- the walk ---

void takeVertex(ModelDrawContext& context, u32 command) {
    auto& corner = context.corner;
    const bool keepFirst = (command & ModelCommand::Fan) && context.stripCount >= 3;
    const StripVertex next = ModelVertex_Fetch(context, command);
    if (!keepFirst) corner[0] = corner[1];
    corner[1] = corner[2];
    corner[2] = next;
}

void setColours(ModelDrawContext& context, u32 command) {  // of all three corners
    u32 colours[3];
    Model_LoadColourPair(colours, context.view->colours, command & ~3u);
    for (int i = 0; i < 3; ++i) context.corner[i].colour = colours[i];
}

using DrawTriangle = bool(ModelDrawContext&, u32 command, StripPlace);

template <DrawTriangle Draw> bool walkStrips(ModelDrawContext& context) {
    constexpr int MostCommands = 0x10000;  // a damaged list ends here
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
        const bool first = context.stripCount == 3;
        const StripPlace place = first ? StripPlace::First : *command & ModelCommand::Fan ? StripPlace::Fan : StripPlace::Next;
        if (!Draw(context, first ? context.firstCommand : *command, place)) return false;
    }
    return true;
}

// --- one triangle ---

void project(const ModelDrawContext& context, StripPlace place) {
    place == StripPlace::First ? Model_ProjectWindow(context) : Model_ProjectNextVertex(context, place == StripPlace::Fan);
}

// False for one that is not drawn.
bool describe(const ModelDrawContext& context, u32 command, Facing facing, ModelTriangle& out) {
    if (!Model_TriangleVisible(context, command, facing, out.slot)) return false;
    const TextureFound texture = Model_FetchTextureLayout(context, command, out.texture);
    out.command = command;
    out.textured = texture == TextureFound::Yes;
    out.cut = false;
    out.mirrored = facing == Facing::Mirrored;
    for (int i = 0; i < 3; ++i) out.colour[i] = context.corner[i].colour;
    return texture != TextureFound::Skip;
}

bool drawTriangle(ModelDrawContext& context, u32 command, StripPlace place) {
    ModelTriangle triangle;
    project(context, place);
    return !describe(context, command, Facing::AsModelled, triangle) || Model_EmitTriangle(context, triangle);
}

bool drawNearTriangle(ModelDrawContext& context, u32 command, StripPlace place) {
    const NearClip clip = Model_ClipStripTriangle(context, command, place);
    return clip == NearClip::InFront ? drawTriangle(context, command, place) : clip == NearClip::Done;
}

bool cutAtWater(const ModelDrawContext& context, const ModelTriangle& triangle, Facing facing) {
    CutVertex corner[3];
    for (int i = 0; i < 3; ++i) {
        const SVec3& p = context.corner[i].position;
        const SVec3 position = facing == Facing::Mirrored ? Model_Mirror(context, p) : p;
        corner[i] = {position, 0, triangle.colour[i], context.view->spriteHeight - position.y, gte.sxy[i], gte.sz[i + 1], PreciseFifo[i]};
    }
    return Model_SplitTriangleAtWater(context, triangle, corner);
}

bool drawCutTriangle(ModelDrawContext& context, u32 command, StripPlace place) {
    ModelTriangle triangle{};
    project(context, place);
    return !describe(context, command, Facing::AsModelled, triangle) || cutAtWater(context, triangle, Facing::AsModelled);
}

bool drawWithReflection(ModelDrawContext& context, u32 command, StripPlace place) {
    ModelTriangle triangle{};
    project(context, place);
    const ScreenTriangle upright = Gte_ScreenTriangle();
    if (describe(context, command, Facing::AsModelled, triangle) && !Model_EmitTriangle(context, triangle)) return false;

    place == StripPlace::First ? Model_ProjectWindowReflected(context) : Model_ProjectNextVertexReflected(context, place == StripPlace::Fan);
    const bool room = !describe(context, command, Facing::Mirrored, triangle) || cutAtWater(context, triangle, Facing::Mirrored);
    Gte_SetScreenTriangle(upright);
    return room;
}
}  // namespace

bool Model_DrawStrips(ModelDrawContext& context) {
    context.nearDistance = Model_NearDistance(context);
    return context.nearDistance ? walkStrips<drawNearTriangle>(context) : walkStrips<drawTriangle>(context);
}

bool Model_DrawCutAtWater(ModelDrawContext& context) { return walkStrips<drawCutTriangle>(context); }
bool Model_DrawReflected(ModelDrawContext& context) { return walkStrips<drawWithReflection>(context); }
