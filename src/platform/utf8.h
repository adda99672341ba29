// Checks and shortens UTF-8 texts. Valid texts have no overlong forms, no surrogates and nothing above U+10FFFF.
#pragma once
#include <string_view>

bool Utf8_IsValid(std::string_view text);
std::string_view Utf8_Cut(std::string_view text, std::size_t most);  // shortens to at most `most` bytes without cutting a character
