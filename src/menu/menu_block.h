// The menus' own records. They start anew with every change from a race or a hub to the title.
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
    MenuSlot menus[5];  // MenuDepth
    MenuScreens screens;
};
inline MenuBlock& Menu_Block() { return FixedBlock_As<MenuBlock, fixed_blocks::Menu>(); }

// What the players have chosen last, for the screens where they choose again. Races have more sources: demos, ghosts, custom tracks, saved adventures.
struct PlayersChoice {
    i16 characters[4];
    i16 track, arena;  // rows of their lists
    i16 laps;          // 0 none yet
};
inline PlayersChoice& Menu_Choice() { return FixedBlock_As<PlayersChoice, fixed_blocks::Garage>(); }  // stays when the other menus start anew
