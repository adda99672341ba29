// Checks of short texts, such as keys and file names.
#pragma once
#include "core/types.h"
#include <array>
#include <optional>
#include <string>
#include <string_view>

bool Text_IsSlug(std::string_view text);                             // true: not empty, and only a-z, 0-9 and '-'
bool Text_IsRevision(std::string_view text);                         // 1 to 64 letters, digits and "._+-", with a letter or digit first
bool Text_IsJsonSafe(std::string_view text);                         // true: not empty, and needs no escapes in JSON
bool Text_IsHexOfLength(std::string_view text, std::size_t length);  // allows '-', so that a UUID fits, too
bool FileName_IsPortable(std::string_view name);  // true: not empty, and only plain letters, digits, '.', '-' and '_'; false for "." and ".."
std::string_view Path_BaseName(std::string_view path);
