// The repository of tracks: plain files behind one address, or in a folder of a developer (VEK_DEV_TRACK_CATALOGUE).
#pragma once
#include "core/types.h"
#include <string>
#include <vector>

const char* TrackCatalogue_DevFolder();  // null: the published repository
// name: a path in the repository, such as "index.json". Throws a Refusal.
std::vector<u8> TrackCatalogue_ReadSource(const std::string& name, std::size_t limit);
