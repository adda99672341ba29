// The racers that can be picked: first the game's, then the custom ones, on pages.
#pragma once
#include "menu/menu_screens.h"

void Roster_BuildCharacterGrid(RosterGrid& grid, i32 players);
i32 Roster_Find(const RosterGrid& grid, i32 character, i32 racer);  // -1 none

// Both functions return entries of the roster, -1 none.
i32 CharSelect_NearestOnPage(const RosterGrid& grid, i32 page, i32 x, i32 y);
enum class GridStep : i32 { Up, Down, Left, Right };
i32 CharSelect_NeighbourEntry(const RosterGrid& grid, i32 entry, GridStep direction);
