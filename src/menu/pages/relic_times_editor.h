// The popup in which the player sets the relic times of the track that the track manager looks after.
#pragma once

void RelicTimesEditor_Open();
