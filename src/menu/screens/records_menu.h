// The screen with the best times on the game's own tracks.
#pragma once

void RecordsMenu_Enter();
