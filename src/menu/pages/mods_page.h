// The page "Mods" of the options: custom tracks and racers.
#pragma once

void ModsPage_Open();
