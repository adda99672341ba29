// Exports the lines that somebody else needs to generate seeds with an installed track.
#pragma once
#include <string>

// Copies the lines to the clipboard, or writes a file in "solo/exports"; the message tells the player the result.
bool SoloYaml_ExportCustomTracks(const std::string& package, bool toFile, std::string& message);
