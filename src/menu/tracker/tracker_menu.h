// The tracker, opened from the pause menu of a hub.
#pragma once

void Tracker_Open(void (*whenLeft)());  // whenLeft: goes back to where the tracker was opened, unless the player has started something in it
