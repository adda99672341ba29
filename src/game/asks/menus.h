// The menus that a race asks for.
#pragma once

void RaceMenu_Open();  // after a single race: once more, or away
