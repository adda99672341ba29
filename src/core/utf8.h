// Titles and names, as people write them all over the world.
#pragma once
#include "platform/utf8.h"

#include <string>

bool Utf8_IsNormalizedTitle(std::string_view text);   // 1 to 160 characters in their composed form, none of them invisible, no blank at either end
std::string Utf8_ToAscii(std::string_view text);      // as fonts can show it: "Ö" is "O", "ß" is "ss", and a letter that has nothing like it "?"
std::string Utf8_NameToAscii(std::string_view name);  // without such letters and signs, unless the name has nothing else
std::string Utf8_FoldToAscii(std::string_view text);  // for keys of files: without accents, and what has no ASCII form goes. Empty for what is no UTF-8
