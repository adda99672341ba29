// The best times of every track.
#pragma once

void RecordsMenu_Enter();
