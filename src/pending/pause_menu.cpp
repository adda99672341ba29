// There are no menus yet.
#include "game/engine/pause_menu.h"

bool PauseMenu_Open() { return false; }
