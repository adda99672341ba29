// The page "Cheats" of the options, which switches the game's twelve cheats on and off.
#pragma once

void CheatsPage_Open();
