// In a seed that decides the racer, a new adventure can begin in a hub instead of the garage. The player enters the adventure's name there.
#pragma once

bool StartHub_Begin();  // loads the first hub that is open; false: loads nothing, and the adventure has to begin in the garage
void StartHub_Frame();  // call once a frame; opens the name entry when the first hub has loaded
