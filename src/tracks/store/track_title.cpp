/*
 * Makes track keys from titles and checks keys from elsewhere. Made keys are at most 48
 * characters, below the 64 that the check allows.
 */
#include "tracks/store/track_title.h"

#include "core/text.h"
#include "core/utf8.h"

#include <algorithm>

static constexpr std::size_t MostKeyBytes = 64, MostMadeKeyBytes = 48;

static bool isKeyCharacter(char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9'); }

std::string TrackKey_FromTitle(std::string_view title) {
    std::string key;
    bool gap = false;
    for (const char c : Str_Lower(Utf8_FoldToAscii(title))) {
        if (isKeyCharacter(c)) {
            // The hyphen waits for the next usable character, so "  Maple -- Circuit!" gives
            // "maple-circuit" without outer or double hyphens.
            if (gap && !key.empty()) key += '-';
            key += c;
        }
        gap = !isKeyCharacter(c);
    }
    key.resize(std::min(key.size(), MostMadeKeyBytes));
    // The cut can leave a hyphen at the end, but only one, since hyphens never stand side by side.
    if (key.ends_with('-')) key.pop_back();
    return key.empty() ? "track" : key;
}

bool TrackKey_IsWellFormed(std::string_view key) {
    if (key.empty() || key.size() > MostKeyBytes || key.starts_with('-') || key.ends_with('-') || key.find("--") != key.npos) return false;
    return std::all_of(key.begin(), key.end(), [](char c) { return isKeyCharacter(c) || c == '-'; });
}
