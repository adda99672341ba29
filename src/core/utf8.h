// Checks titles in any language, and writes them in ASCII.
#pragma once
#include "platform/utf8.h"

#include <string>

// 1 to 160 composed characters (NFC), none of them control, format, private or unassigned characters; no blank at either end
bool Utf8_IsNormalizedTitle(std::string_view text);
std::string Utf8_ToAscii(std::string_view text);  // "Ö" becomes "O", "ß" becomes "ss"; a letter or sign without an ASCII form becomes "?"
// like `Utf8_ToAscii`, but drops signs (not letters) that ASCII can't show, unless nothing else is left
std::string Utf8_LettersToAscii(std::string_view text);
std::string Utf8_TitleToAscii(std::string_view title);  // like `Utf8_ToAscii`, but drops all that ASCII can't show, unless nothing else is left
std::string Utf8_FoldToAscii(std::string_view text);    // splits accents from letters, then drops all that isn't ASCII, such as "ß"; empty for invalid UTF-8
