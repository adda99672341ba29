// Checks and shortens UTF-8 texts. Defines valid UTF-8 for the whole program: no overlong forms, no surrogates, nothing above U+10FFFF.
#pragma once
#include <string_view>

bool Utf8_IsValid(std::string_view text);
std::string_view Utf8_Cut(std::string_view text, std::size_t most);  // shortens to at most `most` bytes without cutting a character
