// Finds out what this disc has where. The game's own disc leaves that open, so its first levels are asked before the game starts.
#pragma once
#include <string>
#include <vector>

std::vector<std::string> DiscSurvey_Run();  // fills g_levelPlaces; one line for each thing found elsewhere or not understood, which it also logs
