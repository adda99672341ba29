/*
 * Draws whole instances by filling one shared context and the geometry unit's matrices and
 * colours, then calling the drawing function that the view names. Models_DrawInstanceList does
 * this for the frame's list, while Model_DrawBackground builds a temporary instance and view so
 * that the level's background takes the same path. Both clear the precise context when they are
 * done.
 */
#include "game/draw/model/models.h"

#include "core/ids/object.h"
#include "core/log.h"
#include "game/asks/crates.h"
#include "game/draw/average_depth.h"
#include "game/draw/model/model_strips.h"
#include "game/draw/model_modes.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_state.h"
#include "game/engine/view/player_views.h"
#include "game/engine/view/view_setup.h"
#include "psx/gpu/range_marks.h"
#include "psx/gte/precise_camera.h"

#include <cstring>

namespace {
// Shared by all draws, so only one instance can be drawn at a time. Its pointers may refer to
// locals of Model_DrawBackground and mustn't be used after drawInstance returns.
ModelDrawContext context;

// Gives the geometry unit the instance's colour: triangles fade to this colour, and shiny models have it as their base colour.
void loadColours(const Instance& instance, const InstanceView& view) {
    // Each 8-bit channel lands in bits 4 to 11, which is its value times 16: the colour 0x0FF08040
    // gives 0xFF0, 0x080 and 0x040.
    gte.fc[0] = i32(instance.colour >> 16 & 0xFF0);
    gte.fc[1] = i32(instance.colour >> 8 & 0xFF0);
    gte.fc[2] = i32(instance.colour & 0xFF0);
    gte.rgbc.word = 0;
    gte.lcm = {};
    for (int row : {0, 2}) {  // row 0: light on a shiny model; row 2: highlight
        gte.lcm.m[row][0] = view.highlight.x;
        gte.lcm.m[row][1] = view.highlight.y;
        gte.lcm.m[row][2] = view.highlight.z;
    }
}

void loadTransform(const InstanceView& view) {
    Gte_LoadViewRotation(*view.view);
    // Copied after the camera's rotation is loaded, so that the instance's own matrices are the
    // ones left in rt and llm.
    std::memcpy(&gte.rt, view.viewRotation, sizeof view.viewRotation);
    std::memcpy(&gte.llm, view.rotation, sizeof view.rotation);
    gte.tr[0] = view.translation.x;
    gte.tr[1] = view.translation.y;
    gte.tr[2] = view.translation.z;
}

bool drawInstance(PrimArena& arena, const Instance& instance, const InstanceView& view) {
    context.instance = &instance;
    context.view = &view;
    context.camera = view.view;
    context.arena = &arena;
    context.tintMode = u32(ApSanity_MarkFor(&instance));
    context.stripCount = 0;
    context.now = FrameReader(*view.frame, view.packing);
    // Without a next frame the reader of an earlier instance stays here; nextVertex checks
    // nextFrame before it reads from it.
    if (view.nextFrame) context.next = FrameReader(*view.nextFrame, view.packing);
    loadTransform(view);
    loadColours(instance, view);
    PreciseContext_Set(view.nearShift, &instance, true);
    switch (view.renderFunction) {
    case ModelMode::CutAtWater: return Model_DrawCutAtWater(context);
    case ModelMode::Reflected: return Model_DrawReflected(context);
    default: return Model_DrawStrips(context);
    }
}

void reportFullArena() {
    static bool reported = false;
    if (!reported) NativeLog_PrintError("[DRAW] packet buffer full, models are missing\n");
    reported = true;
}

// nextFrame and textureLayouts aren't required: a model without a next frame uses the present one
// alone.
bool canBeDrawn(const InstanceView& view) { return (view.flags & ids::ViewFlag::Visible) && view.view && view.frame && view.commandList && view.colours; }
}  // namespace

void Model_DrawBackground(const LevelHeader& level, CameraView& view, PrimArena& arena) {
    const ModelRecord* const model = Level_Part(&level, level.background);
    const ModelLod* const lod = model ? Level_Part(&level, model->lods) : nullptr;
    if (!lod || !Level_Part(&level, lod->frame) || !Level_Part(&level, lod->commands) || !Level_Part(&level, lod->colours)) return;

    constexpr i32 LastEntry = 1023, FarScale = 4;
    GteMatrix size{};
    // The scale is read as unsigned, and the division brings even the largest, 65535, down to
    // 16383, which fits in an i16.
    for (int axis = 0; axis < 3; ++axis) size.m[axis][axis] = i16(u16(lod->scale[axis]) / FarScale);
    const GteMatrix matrix = Camera_ComposeView(view, size);
    // The instance has no definition, so the tests for the CMov tag fail and the background isn't
    // cut near the camera.
    Instance instance{};
    instance.renderMode = ModelMode::Standard;
    // The translation stays zero, which keeps the model centred on the camera wherever the camera
    // goes.
    InstanceView seen{};
    std::memcpy(seen.viewRotation, &matrix, sizeof seen.viewRotation);
    seen.view = &view;
    seen.frame = lod->frame.get();
    seen.packing = lod->packing;
    seen.commandList = lod->commands.get();
    seen.textureLayouts = lod->textures.get();
    seen.colours = lod->colours.get();
    seen.otBase = PsxSpace_ToConsole(view.ot + LastEntry);
    seen.renderFunction = ModelMode::Strips;
    seen.vertexMode = ModelMode::Frame;
    drawInstance(arena, instance, seen);
    PreciseContext_Clear();
}

void Models_DrawInstanceList(GameState& game) {
    const AverageDepth depth;
    const u32* const first = game.drawBuffer->primitives.cursor;
    for (const InstanceDrawEntry* entry = game.instanceDrawList; entry && entry->instance; ++entry) {
        // An entry with an instance must also have a view. Views that can't be drawn are skipped,
        // but a failed draw means that the arena is full, so the rest of the list is given up.
        if (!canBeDrawn(*entry->view) || drawInstance(game.drawBuffer->primitives, *entry->instance, *entry->view)) continue;
        reportFullArena();
        break;
    }
    PreciseContext_Clear();
    RangeMark_AddFlushPoint(first, game.drawBuffer->primitives.cursor.get());  // usually draws transparent water with the next model, not after the whole level
}
