// Exports the lines that somebody else needs to generate seeds with an installed track.
#pragma once
#include <string>

// toFile: writes the lines into a file in "solo/exports"; otherwise copies the lines to the clipboard. `message` gets the result for the player, also after a
// failure.
bool SoloYaml_ExportCustomTracks(const std::string& package, bool toFile, std::string& message);
