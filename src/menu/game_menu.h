// The menu that is open: its input, its size and its life. Menus are GameMenu records; MenuBox_Draw draws them.
#pragma once
#include "game/asks/menus.h"
#include "menu/menu.h"

#include <span>

void GameMenu_RunActive();  // once a frame

void GameMenu_Open(GameMenu* menu);  // at once; what was pressed for the last menu doesn't count here
bool GameMenu_IsClosed(const GameMenu* menu);
void GameMenu_SetGreyedRows(GameMenu* menu, u32 rows);  // bit set of the rows that are drawn grey

enum MenuResult : i32 { MenuBack = -1, MenuNothing = 0, MenuChosen = 1 };
i32 GameMenu_ProcessInput(GameMenu* menu);

i16 GameMenu_RowHeight(const GameMenu& menu);                                      // in a long menu they stand closer
void GameMenu_MeasureHeight(const GameMenu* menu, i16& height, bool followChain);  // added to what is there
void GameMenu_MeasureWidth(const GameMenu* menu, i16& width, bool followChain);    // raises it to the widest row
i32 GameMenu_RowCount(const GameMenu* menu);
inline bool GameMenu_IsLastRow(const GameMenuRow& row) { return row.text == 0xFFFF; }

// Menus that the program makes while it runs. Rows are text ids, the list goes around.
struct MenuPlan {
    i16 title = -1, x = 256, y = 108;
    u32 flags = 0;  // MenuFlag
    u16 boxStyle = 0;
    MenuEvent onEvent = nullptr;
};
namespace MenuDepth {  // each has its own record: a menu may be open below another
enum Type : int { Top, Child, GrandChild, Fourth, Last, Count };
}
GameMenu* GameMenu_Build(MenuDepth::Type depth, const MenuPlan& plan, std::span<const u16> rows);
void GameMenu_OpenChild(GameMenu* parent, GameMenu* child);
void GameMenu_CloseChild(GameMenu* child);

// The menu and those that are open below it.
void MenuBox_Draw(GameMenu& menu, i32 originX, i32 originY, i32 width);
