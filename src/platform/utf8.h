// Checks and shortens UTF-8 texts.
#pragma once
#include <string_view>

bool Utf8_IsValid(std::string_view text);
std::string_view Utf8_Cut(std::string_view text, std::size_t most);  // doesn't cut within a character
