// The screen with the best times.
#pragma once

void RecordsMenu_Enter();
