// Titles and names in any language.
#pragma once
#include "platform/utf8.h"

#include <string>

bool Utf8_IsNormalizedTitle(std::string_view text);      // 1 to 160 characters in their composed form, none of them invisible, no blank at either end
std::string Utf8_ToAscii(std::string_view text);         // for fonts: "Ö" becomes "O", "ß" "ss", and a letter without a similar one "?"
std::string Utf8_LettersToAscii(std::string_view text);  // like Utf8_ToAscii, but drops signs (not letters) that ASCII can't show, unless nothing else is left
std::string Utf8_TitleToAscii(std::string_view title);   // like Utf8_ToAscii, but drops all that ASCII can't show, unless nothing else is left
std::string Utf8_FoldToAscii(std::string_view text);     // for keys of files: without accents and without letters that ASCII lacks. Empty for invalid UTF-8
