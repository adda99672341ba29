// Keys of tracks, made from titles.
#pragma once
#include "core/utf8.h"

#include <string>
#include <string_view>

std::string TrackKey_FromTitle(std::string_view title);  // "Maple Circuit" -> "maple-circuit"; "track" if nothing is left
bool TrackKey_IsWellFormed(std::string_view key);        // 1 to 64 characters: a-z, 0-9, and single '-' between them
