// The frames of the game's menus.
#pragma once
#include "game/draw/prims.h"

void Menu_DrawBox(const ScreenRect& rect, u16 flags, u32* entry);
