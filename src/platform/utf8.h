// The one rule for what counts as UTF-8: no overlong forms, no surrogates, nothing above U+10FFFF.
#pragma once
#include <string_view>

bool Utf8_IsValid(std::string_view text);
std::string_view Utf8_Cut(std::string_view text, std::size_t most);  // at most so many bytes, and no character cut in two
