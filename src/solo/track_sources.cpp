/*
 * Tells the builds of one track apart by a suffix on their display names, and lists known download
 * sources as JSON. For the names, tracks are grouped by the part of the id before '@', and a group
 * with several builds gets source labels, digits of the build text, or both. The JSON holds
 * registry revisions, a fallback list for the track service, and patches, all identified by a
 * track's two digests.
 */
#include "solo/track_sources.h"
#include "core/utf8.h"
#include "solo/runtime_events.h"
#include "tracks/registry/track_credits.h"
#include "tracks/store/known_tracks.h"

#include <algorithm>

using nlohmann::json;

namespace {
struct Build {
    SoloTrackEntry* track;
    std::string source;
};
}  // namespace

static std::string sourceLabel(const json& locator) {
    const std::string kind = Json_Text(locator, "kind");
    if (kind == "dedav") return "Dedav";
    if (kind == "local") return "local files";
    if (kind != "patch" && kind != "xdelta") return {};
    const std::string title = XdeltaPack_TitleForPatch("", Json_Text(locator, "patch_sha256"));
    if (title.empty() || title == UnknownPatchTitle) return "patch";
    const std::size_t dot = title.rfind('.');
    // Only the last extension goes: "Old.Town.xdelta" gives "Old.Town patch". A title whose only
    // dot comes first stays whole.
    return (dot == title.npos || dot == 0 ? title : title.substr(0, dot)) + " patch";
}

// a few digits of the files' digests, which tell this build from the track's other builds
static std::string tagOf(const Build& build, const std::vector<Build>& all) {
    constexpr std::size_t LevelLength = 16, TagLength = 8, WholeLength = 32;
    const std::string& own = build.track->build;
    // Compares addresses so that a build does not match itself; `build` must therefore be an
    // element of `all`, not a copy.
    const auto hasSameLevel = [&](const Build& other) { return &other != &build && other.track->build.substr(0, LevelLength) == own.substr(0, LevelLength); };
    // If another build shares the first 16 characters, the next 8 are used:
    // "0123456789abcdef89abcdef01234567" then gives "89abcdef", otherwise "01234567".
    return own.size() == WholeLength && std::ranges::any_of(all, hasSameLevel) ? own.substr(LevelLength, TagLength) : own.substr(0, TagLength);
}

static std::string suffixOf(const Build& build, const std::vector<Build>& all) {
    const bool isOnlyOne = std::ranges::count(all, build.source, &Build::source) == 1;
    if (!build.source.empty() && isOnlyOne) return build.source;
    return build.source + (build.source.empty() ? "" : " ") + tagOf(build, all);
}

void SoloTracks_LabelDuplicateBuilds(std::vector<SoloTrackEntry>& tracks, const std::map<std::string, json>& locators) {
    constexpr std::size_t LongestName = 127;
    std::map<std::string, std::vector<Build>> groups;
    for (SoloTrackEntry& track : tracks) {
        const auto locator = locators.find(track.id);
        // Stores pointers into `tracks`, so that vector must not grow until the names are written.
        groups[track.id.substr(0, track.id.find('@'))].push_back({&track, locator == locators.end() ? "" : sourceLabel(locator->second)});
    }
    for (const auto& [id, builds] : groups) {
        for (const Build& build : builds) {
            const std::string suffix = builds.size() > 1 ? suffixOf(build, builds) : "";
            if (suffix.empty()) continue;
            std::string& name = build.track->displayName;
            // The name is cut, not the suffix: "Dedav" leaves 127 - 5 - 3 = 119 bytes for it,
            // where 3 is the length of " - ".
            name = std::string(Utf8_Cut(name, LongestName - suffix.size() - 3)) + " - " + suffix;
        }
    }
}

static std::string pinKey(std::string_view levSha256, std::string_view vrmSha256) { return std::string(levSha256).append(":").append(vrmSha256); }

std::string SoloTracks_SourceList() {
    json registry = json::object(), fallback = json::array(), patches = json::object();
    // Revisions with the same two digests collect in one array under their key.
    for (const auto& [files, isAtService] : TrackRegistry_ListRevisions())
        registry[pinKey(files.levSha256, files.vrmSha256)].push_back({files.levBytes, files.vrmBytes, isAtService});
    for (const KnownTrackFiles& row : g_knownTracks.files) {
        const std::string key = pinKey(row.levSha256, row.vrmSha256);
        if (KnownTracks_IsPairOf(g_knownTracks.venuePairs, row.levSha256, row.vrmSha256)) continue;  // Malgrim Vortex can come with the program
        if (row.source == KnownSource::TrackService) {
            if (row.serviceTrackId > 0 && row.levMediaId > 0 && row.vrmMediaId > 0) fallback.push_back(key);
        } else if (!row.origin.empty() && row.archiveIndex >= 0 && !patches.contains(key)) {
            // The first usable row for a pair of files wins.
            patches[key] = {{"kind", "xdelta"},
                            {"patch_sha256", row.patchSha256},
                            {"bigfile_index", row.archiveIndex},
                            {"source_url", row.origin},
                            {"patch_name", row.name}};
        }
    }
    return json{{"registry", registry}, {"fallback", fallback}, {"patches", patches}}.dump();
}
