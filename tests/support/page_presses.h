// Presses buttons on the open page, one after another, without a frame in between.
#pragma once
#include "game/engine/game_globals.h"
#include "menu/menu.h"

#include <initializer_list>

inline void pressOnPage(std::initializer_list<u32> buttons) {
    for (const u32 button : buttons) {
        Globals().tapped = Globals().playerTapped[0] = button;
        const Ptr<GameMenu> menu = Globals().activeMenu;
        menu->onEvent(menu);
    }
}
