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
