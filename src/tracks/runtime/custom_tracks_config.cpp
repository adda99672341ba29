/*
 * Reads the section for custom tracks from config.ini once and keeps the result for later callers.
 * Each line goes through `readLine`, which collects raw texts; `readRecordings` then turns the
 * UUID and revision texts into an identity. Until the load, or if the file can't be read,
 * `CustomTracksConfig_Get` returns an empty configuration.
 */
#include "tracks/runtime/custom_tracks_config.h"

#include "core/files.h"
#include "core/log.h"
#include "core/text.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace {
// Longer values are cut, not refused. A canonical UUID has 36 characters, so a text cut at 63 is
// still too long to pass as one.
constexpr std::size_t LongestPath = 511, LongestUuid = 63, LongestRevision = 31;

struct Texts {
    std::string lev, vrm, uuid, revision;
};
struct Key {
    std::string_view name;
    std::string Texts::*value;
    std::size_t longest;
};
constexpr Key Keys[] = {{"custom_track_vrm", &Texts::vrm, LongestPath},
                        {"custom_track_lev", &Texts::lev, LongestPath},
                        {"custom_track_nav_uuid", &Texts::uuid, LongestUuid},
                        {"custom_track_nav_rev", &Texts::revision, LongestRevision}};

CustomTrackConfig s_config;
bool s_isLoaded;

// `section` carries over from line to line; a heading without "]" leaves it unchanged. The line is
// split at the first "=", so "custom_track_lev = a=b" gives "a=b". If a key is repeated, the last
// value that isn't empty wins.
void readLine(std::string_view line, std::string& section, Texts& texts) {
    if (line.empty() || line.front() == ';' || line.front() == '#') return;
    if (line.front() == '[') {
        if (const std::size_t end = line.find(']'); end != line.npos) section = line.substr(1, end - 1);
        return;
    }
    const std::size_t equals = line.find('=');
    if (section != "CustomTracks" || equals == line.npos) return;
    const std::string_view name = Str_Trim(line.substr(0, equals)), value = Str_Trim(line.substr(equals + 1));
    const auto key = std::ranges::find(Keys, name, &Key::name);
    if (key != std::end(Keys) && !value.empty()) texts.*key->value = value.substr(0, key->longest);
}

// An empty text quietly gives 1: `revision` is still 0 and `std::max` raises it. "12" gives 12,
// while "0", "12x" and "2147483648" are logged and give 1.
u32 readRevision(const std::string& text) {
    constexpr u32 Largest = 0x7FFFFFFF;
    u32 revision = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), revision);
    if (text.empty() || (error == std::errc() && end == text.data() + text.size() && revision && revision <= Largest)) return std::max(revision, 1u);
    ApLog_Print("[CustomTracks] custom_track_nav_rev \"%s\" is not a positive whole number; using revision 1\n", text.c_str());
    return 1;
}

// The UUID decides: without a valid one there is no identity, whatever the revision says.
std::optional<RecordingUuid> readRecordings(const Texts& texts) {
    if (texts.uuid.empty()) {
        if (!texts.revision.empty())
            ApLog_Print("[CustomTracks] custom_track_nav_rev is set but custom_track_nav_uuid is not; a revision alone identifies nothing and is ignored\n");
        return {};
    }
    const auto uuid = Uuid_Parse(texts.uuid);
    if (!uuid) {
        ApLog_Print("[CustomTracks] custom_track_nav_uuid \"%s\" is not a canonical 8-4-4-4-12 UUID; this build stamps and matches no custom-track recording "
                    "identity\n",
                    texts.uuid.c_str());
        return {};
    }
    const u32 revision = readRevision(texts.revision);
    ApLog_Print("[CustomTracks] recordings identify as %s revision %u\n", texts.uuid.c_str(), revision);
    return RecordingUuid{*uuid, revision};
}

}  // namespace

void CustomTracksConfig_Load() {
    // Marked as loaded before the file is read, so a missing file is not tried again.
    if (std::exchange(s_isLoaded, true)) return;
    constexpr std::size_t LongestFile = 16 << 20;
    const auto file = File_ReadLinked("config.ini", LongestFile);
    if (!file) return ApLog_Print("[CustomTracks] config.ini not found, loader disarmed\n");
    Texts texts;
    std::string section;
    for (const std::string& line : Str_Lines(Text_Of(*file))) readLine(Str_Trim(line), section, texts);
    // Stored before the check for empty paths, so the identity is kept even if no track file is
    // named.
    s_config = {texts.lev, texts.vrm, readRecordings(texts)};
    if (texts.lev.empty() && texts.vrm.empty()) return ApLog_Print("[CustomTracks] no track files configured; the feature stays off\n");
    ApLog_Print("[CustomTracks] track files configured; awaiting a seed descriptor\n");
    ApLog_Print("[CustomTracks]   vrm \"%s\"\n", texts.vrm.c_str());
    ApLog_Print("[CustomTracks]   lev \"%s\"\n", texts.lev.c_str());
}

const CustomTrackConfig& CustomTracksConfig_Get() { return s_config; }
