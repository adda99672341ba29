// The racers of the character select.
#pragma once
#include "menu/menu_screens.h"

void Roster_BuildCharacterGrid(RosterGrid& grid, i32 players);
// `racer`: slot of a custom racer; -1: none. Returns -1 if the racer can't be picked.
i32 Roster_Find(const RosterGrid& grid, i32 character, i32 racer);

// Both return the index of an entry that can be picked; -1: none.
i32 CharSelect_NearestOnPage(const RosterGrid& grid, i32 page, i32 x, i32 y);
enum class GridStep : i32 { Up, Down, Left, Right };
i32 CharSelect_NeighbourEntry(const RosterGrid& grid, i32 entry, GridStep direction);
