// The page "Mods": custom tracks and racers.
#pragma once

void ModsPage_Open();
void ModsPage_ShowInstalled();                // the tab "Installed" is open when the player returns
void ModsPage_OpenAlone(void (*whenLeft)());  // opens the page from the main menu
