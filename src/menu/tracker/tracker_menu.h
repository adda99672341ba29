// The tracker of a seed: shows which checks are still to be done, and where. It opens from the pause menu of a hub.
#pragma once

void Tracker_Open(void (*whenLeft)());  // whenLeft: called when the tracker closes, unless the player has started an activity there
