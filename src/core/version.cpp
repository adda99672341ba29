/*
 * Builds the texts that name this version and build, and reads version numbers part by part:
 * `takePart` removes digits from the front of the text, and `Version_Parse` checks the dots
 * between them.
 */
#include "core/version.h"

#include "core/publisher_settings.h"
#include "core/text.h"
#include "platform/build_mark.h"

#include <cinttypes>
#include <cstdio>

static bool takePart(std::string_view& text, int& part) {
    static constexpr int MostDigits = 9;  // further digits are ignored, so that the number fits an int
    int digits = 0;
    for (; !text.empty() && Str_IsDigit(text[0]); text.remove_prefix(1))
        if (++digits <= MostDigits) part = part * 10 + (text[0] - '0');
    return digits > 0;
}

std::string Version_Title() { return std::string(Publisher::GameName) + " " + ReleaseVersion; }

std::string Build_Mark() {
    char text[17];
    std::snprintf(text, sizeof text, "%016" PRIx64, Plat_BuildMark());
    return text;
}

bool Version_Parse(std::string_view text, VersionParts& parts) {
    parts = {};
    if (text.starts_with('v') || text.starts_with('V')) text.remove_prefix(1);
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (!takePart(text, parts[i])) return false;
        // The text may end only after the third or fourth part: "1.2" ends at `i` = 1 and is
        // refused.
        if (text.empty()) return i >= 2;
        if (text[0] != '.') return false;
        text.remove_prefix(1);
    }
    return false;
}
