// Menus of the game: building, drawing and input.
#pragma once
#include "game/asks/menus.h"
#include "menu/menu.h"

#include <span>

void GameMenu_RunActive();  // handles the buttons for the open menu and draws the menu; call once a frame

void GameMenu_Open(GameMenu* menu);  // buttons that were pressed for the last menu don't count
bool GameMenu_IsClosed(const GameMenu* menu);
void GameMenu_SetGreyedRows(GameMenu* menu, u32 rows);  // `rows`: a bit for each grey row

enum MenuResult : i32 { MenuBack = -1, MenuNothing = 0, MenuChosen = 1 };
i32 GameMenu_ProcessInput(GameMenu* menu);

i16 GameMenu_RowHeight(const GameMenu& menu);
// adds the menu's height to `height`; followChain: also the heights of the menus that are open below it
void GameMenu_MeasureHeight(const GameMenu* menu, i16& height, bool followChain);
// raises `width` to the widest row or title; followChain: also of the menus that are open below
void GameMenu_MeasureWidth(const GameMenu* menu, i16& width, bool followChain);
i32 GameMenu_RowCount(const GameMenu* menu);
inline bool GameMenu_IsLastRow(const GameMenuRow& row) { return row.text == 0xFFFF; }

// Describes a new menu, except its depth and its rows. In the new menu the cursor wraps at both ends.
struct MenuPlan {
    i16 title = -1, x = 256, y = 108;
    u32 flags = 0;  // MenuFlag
    u16 boxStyle = 0;
    MenuEvent onEvent = nullptr;
};
namespace MenuDepth {  // menus that are open below one another; each depth has its own record, which `GameMenu_Build` overwrites
enum Type : int { Top, Child, GrandChild, Fourth, Last, Count };
}
GameMenu* GameMenu_Build(MenuDepth::Type depth, const MenuPlan& plan, std::span<const u16> rows);
void GameMenu_OpenChild(GameMenu* parent, GameMenu* child);
void GameMenu_CloseChild(GameMenu* child);

// Draws the menu and the menus that are open below it.
void MenuBox_Draw(GameMenu& menu, i32 originX, i32 originY, i32 width);
