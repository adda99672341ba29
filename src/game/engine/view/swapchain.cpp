/*
 * Prepares the memory that a new frame fills with drawing packets. A swap turns to the other
 * display buffer, sets its packet cursor back to the start, registers the buffers' ranges with the
 * bridge, links the ordering table anew and hands parts of that table to the views and the HUD.
 * Code that draws later in the frame reaches the table through those pointers, so the swap has to
 * come before any drawing of that frame. The remaining functions mark the range of the level's
 * packets and put a name to an address for diagnosis.
 */
#include "game/engine/view/swapchain.h"

#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/ordering_buffers.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gpu/packets.h"
#include "psx/gpu/range_marks.h"

#include <algorithm>
#include <cstdio>

namespace {
constexpr u32 HudEntry = 1;

// The result is unsigned, so an `end` that lies before `start` gives a huge number. Gpu_RegionName
// relies on this to reject addresses below a range.
std::size_t bytesBetween(const void* start, const void* end) { return std::size_t(static_cast<const char*>(end) - static_cast<const char*>(start)); }

void registerBuffers(GameState& game) {
    static const char* const names[2][3] = {{"db0 prim", "db0 OT", "swapchain OT0"}, {"db1 prim", "db1 OT", "swapchain OT1"}};
    PsxBridge_Reset();
    for (int i = 0; i < 2; ++i) {
        const DisplayBuffer& buffer = game.displayBuffers[i];
        PsxBridge_RegisterRange(names[i][0], buffer.primitives.start, bytesBetween(buffer.primitives.start, buffer.primitives.end));
        PsxBridge_RegisterRange(names[i][1], buffer.ordering.start, bytesBetween(buffer.ordering.start, buffer.ordering.end));
    }
    for (int i = 0; i < 2; ++i) PsxBridge_RegisterRange(names[i][2], game.swapchainOt[i], Ot_EntryCount(game.playerCount) * 4);
}

// Drawing begins at the end of the table, where the first view has its part.
void shareTable(GameState& game, u32* table) {
    // With two players, view 0 begins at OtEntriesPerView + OtCommonEntries and view 1 at
    // OtCommonEntries. Views 2 and 3 then get the place that view 0 has with four players.
    constexpr u32 UnusedView = 3 * OtEntriesPerView + OtCommonEntries;
    for (u32 i = 0; i < 4; ++i) {
        const u32 first = i < game.playerCount ? (game.playerCount - 1 - i) * OtEntriesPerView + OtCommonEntries : UnusedView;
        game.viewOt[i] = game.viewRecords[i].ot = table + first;
    }
    game.textOtEntry = game.hudView.ot = game.drawBuffer->menuOtEntry = table + HudEntry;
}
}  // namespace

// With a count of 3, entry 2 leads to entry 1, entry 1 to entry 0, and entry 0 ends the chain.
void OrderingTable_Clear(u32* table, u32 count) {
    if (!count) return;
    table[0] = OtEnd;
    for (u32 i = 1; i < count; ++i) table[i] = PsxBridge_TokenForHostPointer(&table[i - 1]);
}

void Ot_SwapBuffers(GameState& game) {
    game.buildIndex ^= 1;
    DisplayBuffer& buffer = game.displayBuffers[game.buildIndex];
    game.drawBuffer = &buffer;
    buffer.primitives.cursor = buffer.primitives.start;
    buffer.primitives.count = 0;
    buffer.distortionMask = 0;
    buffer.ordering.cursor = buffer.ordering.start;
    registerBuffers(game);
    // The new frame has no level packets yet; SubmitSlot_Record sets the bounds later.
    Gpu_SetPrimBufferBounds(game.buildIndex, nullptr, nullptr);

    u32* const table = game.swapchainOt[game.buildIndex];
    OrderingTable_Clear(table, Ot_EntryCount(game.playerCount));
    shareTable(game, table);
}

void SubmitSlot_Record(GameState& game, const u32* first) {
    // The cursor is read at the time of the call, so packets added afterwards lie outside the
    // range.
    if (game.buildIndex == 0 || game.buildIndex == 1) Gpu_SetPrimBufferBounds(game.buildIndex, first, game.drawBuffer->primitives.cursor);
    const LevelHeader* const level = game.level;
    // The test for a negative number reads bit 31 of the flags; without a level the mode is off.
    Gpu_SetAltMode(level && i32(level->flags) < 0);
}

void Gpu_RegionName(char (&buffer)[64], const void* host) {
    const GameState* const game = Globals().gameState;
    if (!game) {
        std::snprintf(buffer, sizeof buffer, "no-gGT");
        return;
    }
    const auto isIn = [&](const char* name, const void* start, std::size_t size) {
        const std::size_t offset = bytesBetween(start, host);
        if (!start || offset >= size) return false;
        std::snprintf(buffer, sizeof buffer, "%s+0x%zx", name, offset);
        return true;
    };
    static const char* const views[] = {"pb0.ot", "pb1.ot", "pb2.ot", "pb3.ot"};
    static const char* const buffers[][2] = {{"db0.prim", "db0.ot"}, {"db1.prim", "db1.ot"}};
    for (int i = 0; i < std::min<int>(game->playerCount, 4); ++i)
        if (isIn(views[i], game->viewOt[i], OtEntriesPerView * 4)) return;
    // `textOtEntry` begins HudEntry entries into the common part, so its size is shorter by as
    // many.
    if (isIn("ui.ot", game->textOtEntry, (OtCommonEntries - HudEntry) * 4)) return;
    for (int i = 0; i < 2; ++i) {
        const DisplayBuffer& b = game->displayBuffers[i];
        if (isIn(buffers[i][0], b.primitives.start, bytesBetween(b.primitives.start, b.primitives.end))) return;
        if (isIn(buffers[i][1], b.ordering.start, bytesBetween(b.ordering.start, b.ordering.end))) return;
    }
    std::snprintf(buffer, sizeof buffer, "unknown");
}
