// The page "Mods" of the options and of the main menu: custom tracks and racers.
#pragma once

void ModsPage_Open();
void ModsPage_ShowInstalled();                // for a page over this one: the tab "Installed" is open when the player returns
void ModsPage_OpenAlone(void (*whenLeft)());  // opens the page from the main menu
