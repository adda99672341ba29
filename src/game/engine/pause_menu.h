// The menu over a race that stands still.
#pragma once

bool PauseMenu_Open();  // false when it can't be shown: the race goes on
