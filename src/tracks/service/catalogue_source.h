// The repository of tracks: files that are published at one address. Developers can use a folder instead (VEK_DEV_TRACK_CATALOGUE).
#pragma once
#include "core/types.h"
#include <string>
#include <vector>

const char* TrackCatalogue_DevFolder();  // null: the published repository
// name: a path in the repository, such as "index.json". Throws a Refusal.
std::vector<u8> TrackCatalogue_ReadSource(const std::string& name, std::size_t limit);
