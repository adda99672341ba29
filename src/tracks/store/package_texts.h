// Checks of short texts: keys, versions, digests and file names of tracks.
#pragma once
#include "core/types.h"
#include <array>
#include <optional>
#include <string>
#include <string_view>

bool Text_IsSlug(std::string_view text);                             // true: not empty, and only a-z, 0-9 and '-'
bool Text_IsRevision(std::string_view text);                         // 1 to 64 letters, digits and "._+-", with a letter or digit first
bool Text_IsJsonSafe(std::string_view text);                         // true: not empty, and needs no escapes between quotation marks
bool Text_IsHexOfLength(std::string_view text, std::size_t length);  // true: `length` characters, all of them 0-9, a-f or '-', so that a UUID fits, too
bool FileName_IsPortable(std::string_view name);        // true: not empty, and only plain letters, digits, '.', '-' and '_'; false for "." and ".."
std::string_view Path_BaseName(std::string_view path);  // the part after the last '/' or '\'
