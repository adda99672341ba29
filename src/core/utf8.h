// Titles, as people write them all over the world.
#pragma once
#include "platform/utf8.h"

#include <string>

bool Utf8_IsNormalizedTitle(std::string_view text);   // 1 to 160 characters in their composed form, none of them invisible, no blank at either end
std::string Utf8_FoldToAscii(std::string_view text);  // letters without their accents; what has no ASCII form goes. Empty for what is no UTF-8
