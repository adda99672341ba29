// If a seed decides the racer, there is nothing to choose in the garage: the new adventure begins in a hub, and gets its name there.
#pragma once

bool StartHub_Begin();  // false: the adventure begins in the garage
void StartHub_Frame();  // call once a frame of the game
