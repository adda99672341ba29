// The tracker of a seed: which checks are left, and where.
#pragma once

void Tracker_Open(void (*whenLeft)());  // whenLeft: called when the tracker closes, unless the player has started an activity there
