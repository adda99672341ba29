// A seed that hands out its racers leaves no choice in the garage: a new adventure begins in a hub, and gets its name there.
#pragma once

bool StartHub_Begin();  // false: in the garage, as always
void StartHub_Frame();  // once a frame of the game
