// The lines that a seed maker elsewhere needs to use an installed track.
#pragma once
#include <string>

// To the clipboard or as a file in "solo/exports"; the message tells the player what came of it.
bool SoloYaml_ExportCustomTracks(const std::string& package, bool toFile, std::string& message);
