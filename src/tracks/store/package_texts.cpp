/*
 * Checks short texts character by character without changing them, and finds the last part of a
 * path.
 */
#include "tracks/store/package_texts.h"

#include "core/text.h"

#include <algorithm>

static constexpr std::string_view LowerAndDigits = "abcdefghijklmnopqrstuvwxyz0123456789";

static bool consistsOf(std::string_view text, std::string_view marks) {
    // Sees the text in lower case, so capitals pass; `Text_IsSlug` therefore compares again.
    const auto isAllowed = [&](char c) { return LowerAndDigits.find(c) != LowerAndDigits.npos || marks.find(c) != marks.npos; };
    return !text.empty() && std::ranges::all_of(Str_Lower(text), isAllowed);
}

bool Text_IsSlug(std::string_view text) { return consistsOf(text, "-") && text == Str_Lower(text); }
// The first character is checked without marks: "1.5" passes, ".5" doesn't.
bool Text_IsRevision(std::string_view text) { return text.size() <= 64 && consistsOf(text, "._+-") && consistsOf(text.substr(0, 1), ""); }

bool Text_IsJsonSafe(std::string_view text) {
    // Without the cast, bytes beyond ASCII could be negative and count as control characters.
    return !text.empty() && std::none_of(text.begin(), text.end(), [](char c) { return static_cast<u8>(c) < 0x20 || c == '"' || c == '\\'; });
}

bool Text_IsHexOfLength(std::string_view text, std::size_t length) { return text.size() == length && text.find_first_not_of("0123456789abcdef-") == text.npos; }

bool FileName_IsPortable(std::string_view name) { return name != "." && name != ".." && consistsOf(name, ".-_"); }

// Without a separator, `npos + 1` is 0, which gives the whole path.
std::string_view Path_BaseName(std::string_view path) { return path.substr(path.find_last_of("/\\") + 1); }
