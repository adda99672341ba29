// What the menus keep between frames.
#pragma once
#include "menu/menu.h"
#include "menu/menu_screens.h"
#include "psx/fixed_blocks.h"

struct MenuSlot {
    static constexpr int MostRows = 24;
    GameMenu menu;
    GameMenuRow rows[MostRows + 1];
};
struct MenuBlock {
    MenuSlot menus[5];  // index: MenuDepth
    MenuScreens screens;
};
inline MenuBlock& Menu_Block() { return FixedBlock_As<MenuBlock, fixed_blocks::Menu>(); }

// The players' last choices. The screens for racers, tracks and laps open with these choices again.
struct PlayersChoice {
    i16 characters[4];
    i16 track, arena;  // rows in the lists of tracks and arenas
    i16 laps;          // 0: none chosen yet
};
inline PlayersChoice& Menu_Choice() { return FixedBlock_As<PlayersChoice, fixed_blocks::Garage>(); }  // kept when MenuBlock is reset
