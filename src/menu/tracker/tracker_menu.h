// The tracker, opened from the pause menu of a hub.
#pragma once

void Tracker_Open(void (*whenLeft)());  // whenLeft: back to where it was opened, unless the player has started something there
