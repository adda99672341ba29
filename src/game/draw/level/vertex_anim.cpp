/*
 * Rewrites positions, colours and texture coordinates of level vertices from a time value. New
 * values are computed from the records and not from the last frame's result, so errors don't add
 * up. Both kinds of animation mix colours in the geometry unit and share its far colour `fc`:
 * pulses need it black, while cycles set it for each vertex.
 */
#include "game/draw/level/vertex_anim.h"

#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_state.h"
#include "psx/gte/gte.h"

i32 LevelAnim_UpdateVertex(i32 phase, const AnimatedVertex& record) {
    constexpr u16 Pulses = 1 << 14, Moves = 1 << 15, Offset = Pulses - 1;
    const auto [sine, cosine] = Math_SinCos((phase + (record.phase & Offset)) & 4095);
    LevelVertex& vertex = *record.vertex;
    // Sine and cosine reach 4096, so the vertex moves on a circle of radius 4096 >> 7 = 32 around
    // its place at rest.
    if (record.phase & Moves) vertex.position = {i16(record.rest.x + (sine >> 7)), record.rest.y, i16(record.rest.z + (cosine >> 7))};
    if (record.phase & Pulses) {  // a pulse takes away up to half of the vertex's brightness
        // The range is 0 to 2048, up to half of the way to the far colour. That must be black, as
        // `LevelAnim_UpdateAll` sets it.
        gte.ir[0] = i16((sine + 4096) / 4);
        gte.rgbc.word = record.colour;
        Gte_Execute(GteCommand::DPCS);
        vertex.colour = vertex.secondColour = gte.rgb[2].word;
    }
    return sine;
}

void LevelAnim_UpdateAll(i32 phase, u32 count, const AnimatedVertex* records, const u32* selection) {
    for (i32& part : gte.fc) part = 0;
    for (u32 i = 0; i < count; ++i)
        if (!selection || selection[i / 32] >> i % 32 & 1) LevelAnim_UpdateVertex(phase, records[i]);
}

namespace {
constexpr int FramesPerStep = 8;

struct CycleStep {
    int from, to;
    i16 way;  // share of the way from `from` to `to`, 4096 = 1.0
};

// A value has six bits for each texture coordinate and four bits of brightness. The geometry unit mixes two values as if they were colours.
void CycledVertex_Set(const CycledVertex& record, u16 base, const CycleStep& step) {
    const u32 v = record.values[step.from], w = record.values[step.to];
    gte.ir[0] = step.way;
    // The four bits of brightness are repeated to fill a byte: 5 becomes 0x55. The far colour has
    // the same three parts, each times 16.
    gte.rgbc.word = (v & 0x3F) | (v << 2 & 0x3F00) | (v << 4 & 0xF0000) | (v << 8 & 0xF00000);
    gte.fc[0] = i32(w << 4 & 0x3F0);
    gte.fc[1] = i32(w >> 2 & 0x3F0);
    gte.fc[2] = i32((w >> 8 & 0xF0) | (w >> 4 & 0xF00));
    Gte_Execute(GteCommand::DPCS);
    LevelVertex& vertex = *record.vertex;
    vertex.colour = gte.rgb[2].b * 0x010101u;
    // The cast drops the brightness in the third byte, so only the two coordinates are added to
    // the base.
    const u16 texture = u16(base + gte.rgb[2].word);
    vertex.secondColour = (vertex.secondColour & 0xFFFF0000) | texture;
}

bool isVisible(u32 record, const VertexStreams& visible) {
    for (int i = 0; i < visible.count; ++i)
        if (!visible.stream[i] || visible.stream[i][record / 32] >> record % 32 & 1) return true;
    return false;
}
}  // namespace

void CycledVertices_Update(u32 frame, u32 count, const CycledVertex* records, u16 base, const VertexStreams& visible) {
    const int from = int(frame / FramesPerStep % CycleSteps);
    // Frame 20 gives 4 * 512 = 2048, half of the way from step 2 to step 3. The last step, 27,
    // leads back to 0.
    const CycleStep step = {from, (from + 1) % CycleSteps, i16(frame % FramesPerStep * 512)};
    for (u32 i = 0; i < count; ++i)
        if (isVisible(i, visible)) CycledVertex_Set(records[i], base, step);
}

void Level_AnimateVertices(const GameState& game, const LevelHeader& level) {
    constexpr i32 PhasePerTick = 2;  // ripples and pulses repeat after about two seconds
    if (const AnimatedVertex* const records = Level_Part(&level, level.animatedVertices, level.animatedVertexCount))
        LevelAnim_UpdateAll(game.levelTicks * PhasePerTick, level.animatedVertexCount, records, nullptr);

    const CycledVertex* const cycled = Level_Part(&level, level.cycledVertices, level.cycledVertexCount);
    const u16* const base = Level_Part(&level, level.cycledBase);
    const u32* const stream = Level_Part(&level, level.cycledBits, (level.cycledVertexCount + 31) / 32);
    if (cycled && base) CycledVertices_Update(u32(game.frameCount / frames(1)), level.cycledVertexCount, cycled, *base, {&stream, 1});
}
