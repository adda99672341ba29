/*
 * Builds the character grid for a fresh game and checks the steps and counts on it, with -1 where
 * there is no entry to go to. A grid doesn't follow later changes: after an unlock or a new game
 * mode it has to be built again.
 */
#include "core/ids/game_mode.h"
#include "core/ids/progress.h"
#include "game/engine/cards/progress.h"
#include "game/world/kart/custom_racers.h"
#include "menu/screens/roster.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

TEST(Roster, StepsBetweenThoseThatCanBePicked) {
    FreshGame game;
    RosterGrid grid;
    Roster_BuildCharacterGrid(grid, 1);
    EXPECT_EQ(CharSelect_NeighbourEntry(grid, 0, GridStep::Right), 1);
    EXPECT_EQ(CharSelect_NeighbourEntry(grid, 0, GridStep::Down), 6) << "six in a row";
    EXPECT_EQ(CharSelect_NeighbourEntry(grid, 0, GridStep::Left), -1);
    EXPECT_EQ(CharSelect_NeighbourEntry(grid, 2, GridStep::Down), -1) << "he is locked";
    Progress_Records().unlockBits[0] |= 1u << ids::UnlockBit::Racer0;
    Roster_BuildCharacterGrid(grid, 1);
    EXPECT_EQ(CharSelect_NeighbourEntry(grid, 2, GridStep::Down), 8);
    EXPECT_EQ(CharSelect_NeighbourEntry(grid, 8, GridStep::Up), 2);
    // A point 4 to the right of entry 7 still belongs to it.
    EXPECT_EQ(CharSelect_NearestOnPage(grid, 0, grid.entries[7].x + 4, grid.entries[7].y), 7);
    EXPECT_EQ(CharSelect_NearestOnPage(grid, 3, 0, 0), -1);
}

TEST(Roster, AdventuresKnowNoCustomRacers) {
    FreshGame game;
    RosterGrid grid;
    Racers_Table().emplace_back();
    Roster_BuildCharacterGrid(grid, 1);
    // Fifteen built-in racers and the one just added. In an adventure the added one is left out.
    EXPECT_EQ(grid.count, 16);
    Game().gameMode = ids::GameMode::Adventure;
    Roster_BuildCharacterGrid(grid, 1);
    EXPECT_EQ(grid.count, 15);
    Racers_Forget();
}
