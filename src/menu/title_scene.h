// The moving figures of the title. `TitleScene_Birth` (game/asks/menus.h) creates them.
#pragma once

void TitleScene_HideCovered();  // hides what the open menu or page covers; call after a menu may have opened, or the title would show for one more frame
