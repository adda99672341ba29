// The music file that a track names by its digest.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>
#include <vector>

std::vector<u8> PinnedMusic_LoadVerified(const std::string& path, std::size_t exactSize, std::string_view sha256,
                                         std::string* error = nullptr);  // size 0: any; empty after a failure
