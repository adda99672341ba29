// The popup in which the player sets the relic times of a track from the program's own list (see track_manager.h). This list is empty at present.
#pragma once

void RelicTimesEditor_Open();
