// Exports the lines that somebody else needs to generate seeds with an installed track.
#pragma once
#include <string>

// toFile false: copies the lines to the clipboard. `message`: the result for the player.
bool SoloYaml_ExportCustomTracks(const std::string& package, bool toFile, std::string& message);
