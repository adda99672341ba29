// The repository of tracks: files that are published at one address. Developers can use a folder instead (VEK_DEV_TRACK_CATALOGUE).
#pragma once
#include "core/types.h"
#include <string>
#include <vector>

const char* TrackCatalogue_DevFolder();  // folder that VEK_DEV_TRACK_CATALOGUE names; null: none, so the published repository is used
// Reads a file of the repository, for example "index.json". Throws a Refusal after any failure, and if the file has more than `limit` bytes.
std::vector<u8> TrackCatalogue_ReadSource(const std::string& name, std::size_t limit);
