// Menus have no frames yet.
#include "game/draw/menu_box.h"

void Menu_DrawBox(const ScreenRect&, u16, u32*) {}
