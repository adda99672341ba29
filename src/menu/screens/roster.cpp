/*
 * Lays out the racers of the character select in pages and answers where the cursor can go. Locked
 * racers keep their place in the grid, but the lookups never return them. The two cursor functions
 * share one search for the lowest score and differ in the score they give it. Rebuilding the grid
 * starts from nothing, so indices from an earlier grid don't carry over.
 */
#include "menu/screens/roster.h"

#include "core/ids/game_mode.h"
#include "core/ids/progress.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/custom_racers.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

using namespace ids;

namespace {
constexpr i32 BaseCharacters = 15, FreeCharacters = 8;

struct GridPlan {
    i16 left, top, stepX, stepY;
    i32 columns, rows;
};
// Wide holds 18 racers on a page and Narrow 15, so with Narrow the custom racers begin on the
// second page.
constexpr GridPlan Wide = {114, 106, 48, 32, 6, 3}, Narrow = {186, 30, 48, 32, 3, 5};  // Narrow: between the windows of three or four players

const GridPlan& planFor(i32 players) { return players > 2 ? Narrow : Wide; }

// The first 8 need no unlocking; after that the bits follow in order, so racer 10 is tested with
// Racer0 + 2.
bool isFree(i32 character) { return character < FreeCharacters || Unlocks_TestCondition(i16(UnlockBit::Racer0 + character - FreeCharacters)); }

// Fills pages row by row. In Wide the 20th racer has count 19: page 19 / 18 = 1, place 1, so x is
// 114 + 48 = 162 and y is 106. A full grid drops further racers silently.
void add(RosterGrid& grid, const GridPlan& plan, bool available, i32 character, i32 racer) {
    if (grid.count >= RosterGrid::Most) return;
    const i32 perPage = plan.columns * plan.rows, place = grid.count % perPage;
    grid.entries[grid.count] = {available,
                                u8(grid.count / perPage),
                                i16(character),
                                i16(plan.left + place % plan.columns * plan.stepX),
                                i16(plan.top + place / plan.columns * plan.stepY),
                                i16(racer),
                                0};
    grid.pageCount = grid.count++ / perPage + 1;
}

template <class Score> i32 best(const RosterGrid& grid, Score&& score) {  // available entry with the lowest score, -1 none; scores below 0 don't count
    i32 found = -1, lowest = INT_MAX;
    for (i32 i = 0; i < grid.count; ++i) {
        const i32 value = grid.entries[i].available ? score(i, grid.entries[i]) : -1;
        // An equal score doesn't replace the one found, so ties go to the earlier entry.
        if (value < 0 || value >= lowest) continue;
        lowest = value;
        found = i;
    }
    return found;
}
}  // namespace

void Roster_BuildCharacterGrid(RosterGrid& grid, i32 players) {
    Racers_Renew();
    const GridPlan& plan = planFor(players);
    grid = {};
    for (i32 character = 0; character < BaseCharacters; ++character) add(grid, plan, isFree(character), character, -1);
    const bool isAdventure = Game().gameMode & GameMode::Adventure;  // custom racers don't drive in adventures
    for (i32 racer = 0; !isAdventure && racer < Racers_Count(); ++racer) add(grid, plan, true, Racer_BaseCharacter(racer), racer);
}

// Both numbers must match, because a custom racer carries the character number of the racer it is
// based on.
i32 Roster_Find(const RosterGrid& grid, i32 character, i32 racer) {
    for (i32 i = 0; i < grid.count; ++i)
        if (grid.entries[i].available && grid.entries[i].character == character && grid.entries[i].racer == racer) return i;
    return -1;
}

i32 CharSelect_NearestOnPage(const RosterGrid& grid, i32 page, i32 x, i32 y) {
    // Height counts 16 times as much as width: one row off costs 16 * 32 = 512, while the far end
    // of the same row in Wide costs 240, so the same row wins.
    return best(grid, [&](i32, const RosterEntry& e) { return e.page == page ? 16 * std::abs(e.y - y) + std::abs(e.x - x) : -1; });
}

i32 CharSelect_NeighbourEntry(const RosterGrid& grid, i32 entry, GridStep direction) {
    // Narrower than the column step of 48, so up and down stay in the column.
    constexpr i32 SameColumn = 32;
    if (entry < 0 || entry >= grid.count) return -1;
    const RosterEntry& from = grid.entries[entry];
    return best(grid, [&](i32 i, const RosterEntry& e) {
        const i32 dx = e.x - from.x, dy = e.y - from.y;
        if (i == entry || e.page != from.page) return -1;
        switch (direction) {
        case GridStep::Left: return dy == 0 && dx < 0 ? -dx : -1;
        case GridStep::Right: return dy == 0 && dx > 0 ? dx : -1;
        // A pixel of height costs 4096 and the allowed sideways shift at most 64, so the nearest
        // row always wins: one row up scores 2 * 2048 * 32 + 1 = 131073, two rows 262145. The
        // added 1 prefers the left one of two equally distant entries. Nothing wraps: at the edge
        // the result is -1.
        case GridStep::Up: return dy < 0 && std::abs(dx) <= SameColumn ? 2 * (std::abs(dx) - 2048 * dy) + (dx >= 0) : -1;
        default: return dy > 0 && std::abs(dx) <= SameColumn ? 2 * (std::abs(dx) + 2048 * dy) + (dx > 0) : -1;
        }
    });
}
