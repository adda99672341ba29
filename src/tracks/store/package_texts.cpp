#include "tracks/store/package_texts.h"

#include "core/text.h"

#include <algorithm>

static constexpr std::string_view s_digits = "0123456789", s_lower = "abcdefghijklmnopqrstuvwxyz";

static bool isLowerOrDigit(char c) { return s_digits.find(c) != s_digits.npos || s_lower.find(c) != s_lower.npos; }

bool Text_IsSlug(std::string_view text) {
    return !text.empty() && std::all_of(text.begin(), text.end(), [](char c) { return isLowerOrDigit(c) || c == '-'; });
}

bool Text_IsJsonSafe(std::string_view text) {
    return !text.empty() && std::none_of(text.begin(), text.end(), [](char c) { return static_cast<u8>(c) < 0x20 || c == '"' || c == '\\'; });
}

bool Text_IsHexOfLength(std::string_view text, std::size_t length) { return text.size() == length && text.find_first_not_of("0123456789abcdef-") == text.npos; }

bool FileName_IsPortable(std::string_view name) {
    const std::string lower = Str_Lower(name);
    const auto isAllowed = [](char c) { return isLowerOrDigit(c) || c == '.' || c == '-' || c == '_'; };
    return !name.empty() && name != "." && name != ".." && std::all_of(lower.begin(), lower.end(), isAllowed);
}

std::string_view Path_BaseName(std::string_view path) { return path.substr(path.find_last_of("/\\") + 1); }
