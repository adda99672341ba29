// A new adventure that begins in a hub, not in the garage.
#pragma once

bool StartHub_Begin();  // false: the adventure has to begin in the garage
void StartHub_Frame();  // call once a frame
