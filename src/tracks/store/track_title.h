// Titles of tracks, as people write them all over the world.
#pragma once
#include <string>
#include <string_view>

bool Utf8_IsNormalizedTitle(std::string_view text);      // 1 to 160 characters in their composed form, none of them invisible, no blank at either end
std::string Utf8_FoldToAscii(std::string_view text);     // letters without their accents; what has no ASCII form goes. Empty for what is no UTF-8
std::string TrackKey_FromTitle(std::string_view title);  // "Maple Circuit" -> "maple-circuit"; "track" when nothing is left
bool TrackKey_IsWellFormed(std::string_view key);        // 1 to 64 of a-z, 0-9 and single '-' within
