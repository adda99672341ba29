// The screen with the best times of every track.
#pragma once

void RecordsMenu_Enter();
