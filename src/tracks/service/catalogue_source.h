// The published repository of tracks.
#pragma once
#include "core/types.h"
#include <string>
#include <vector>

const char* TrackCatalogue_DevFolder();  // folder that developers use in place of the repository; null: none
// name: a file like "index.json". Throws a Refusal if the file can't be read or has more than `limit` bytes.
std::vector<u8> TrackCatalogue_ReadSource(const std::string& name, std::size_t limit);
