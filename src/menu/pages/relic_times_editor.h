// The popup in which the player sets a track's relic times.
#pragma once

void RelicTimesEditor_Open();
