/*
 * Draws a waving cloth of light and dark checks while a transition moves. LoadingFlag_Draw gives
 * the GTE a fixed view of its own, projects the cloth row by row, and fills the cells between two
 * neighbouring rows. The waves are driven by a phase in the globals, which moves on only in frames
 * that show the flag. The GTE keeps the flag's view afterwards, so whatever is projected next must
 * load its own.
 */
#include "game/draw/fx/loading_flag.h"

#include "core/ids/game_mode.h"
#include "game/draw/fx/screen_edge.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/geom_lib.h"
#include "game/engine/picture/packet.h"
#include "game/engine/picture/prims.h"
#include "game/engine/transition.h"

#include <algorithm>

namespace {
// The number of columns must be a multiple of three, since `projectRow` projects three knots per
// call of the GTE.
constexpr int Rows = 34, GroupsPerRow = 10, Columns = 3 * GroupsPerRow;
// `Depth` divides the height of the waves: a greater value makes a flatter cloth.
constexpr i32 Top = 1800, RowStep = 100, ColumnStep = 282, Distance = 3300, Depth = 12;

struct Knot {  // a corner of the cloth's cells, as a point on the screen
    u32 xy;
    i32 swell;  // 0 to 8192; greater values are drawn darker
};

void projectRow(int row, i32 phase, Knot (&out)[Columns]) {
    for (int column = 0; column < Columns; column += 3) {
        for (int i = 0; i < 3; ++i) {
            // With 4096 units to a full wave, one wave spans 16 rows or almost 14 columns.
            const i32 wave = Math_Sin(phase + 300 * (column + i) + 256 * row);
            // Centred on 0: column 0 lies at -29 * 282 / 2 = -4089 and column 29 at 4089.
            const i32 x = (2 * (column + i) - (Columns - 1)) * ColumnStep / 2, y = row * RowStep - Top;
            GeomLib_LoadVertex(i, {i16(x), i16(y + wave / 64), i16(wave / Depth)});
            out[column + i].swell = 4096 + wave;
        }
        Gte_Execute(GteCommand::RTPT);
        for (int i = 0; i < 3; ++i) out[column + i].xy = gte.sxy[i].word;
    }
}

// Light cells range from 255 at swell 0 to 130 at 8192, dark ones from 160 to 105.
u32 greyOf(const Knot& knot, bool light) {
    const i32 grey = light ? (0x1FE000 - knot.swell * 125) / 8192 : (0x140000 - knot.swell * 55) / 8192;
    return u32(std::clamp(grey, 0, 255)) * 0x010101;
}

bool drawCells(const Knot (&above)[Columns], const Knot (&below)[Columns], int row) {  // false: no memory is left for polygons
    PrimArena& arena = Game().drawBuffer->primitives;
    u32* const entry = Game().hudView.ot;
    for (int column = 0; column + 1 < Columns; ++column) {
        const Knot* const corner[4] = {&above[column], &above[column + 1], &below[column], &below[column + 1]};
        if (Screen_IsBeside({corner[0]->xy, corner[1]->xy, corner[2]->xy, corner[3]->xy}, 512, 216)) continue;
        if (!Packet_HasSpace(arena, 8)) return false;
        // Checks are four cells wide and four high. In row 0, columns 0 to 3 are light and 4 to 7
        // dark; from row 4 on, this is reversed.
        const bool light = !((row ^ column) & 4);
        Prim_AddPolyG4(arena, entry, greyOf(*corner[0], light), corner[0]->xy, greyOf(*corner[1], light), corner[1]->xy, greyOf(*corner[2], light),
                       corner[2]->xy, greyOf(*corner[3], light), corner[3]->xy);
    }
    return true;
}

bool isShown(const GameState& game) {
    if (!(game.renderFlags & ids::RenderFlag::Transition)) return false;
    return Transition_IsMoving(Globals().transitionLevel) && (!Transition_IsIdle() || Globals().loadStep != ids::LoadStep::None);
}
}  // namespace

void LoadingFlag_Draw(const GameState& game) {
    if (!isShown(game)) return;
    Globals().loadingFlagPhase += game.frameTicks * 100;
    // In the GTE's fixed point, 4096 is 1, so this matrix rotates nothing.
    gte.rt = {{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0};
    gte.tr[0] = 0;
    gte.tr[1] = -Globals().transitionLevel;  // the flag falls from above the screen and leaves it at the bottom
    gte.tr[2] = Distance;
    // The screen's centre, with 16 bits for the fraction.
    gte.ofx = 256 << 16;
    gte.ofy = 120 << 16;
    gte.h = 256;
    Knot knots[2][Columns];
    projectRow(0, Globals().loadingFlagPhase / 32, knots[0]);
    for (int row = 0; row < Rows; ++row) {
        // The two rows take turns. Row 0 has its upper knots in `knots[0]` and fills `knots[1]`;
        // row 1 uses these as its upper knots and overwrites `knots[0]`. So each row is projected
        // only once.
        projectRow(row + 1, Globals().loadingFlagPhase / 32, knots[~row & 1]);
        if (!drawCells(knots[row & 1], knots[~row & 1], row)) break;
    }
}
