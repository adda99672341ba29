/*
 * Turns the runtime's list of tracks into entries, keeps the current list and changes the player's
 * choices in it. SoloImport_ReadTrackEntries builds a separate vector and leaves s_tracks alone;
 * Solo_TakeTrackList then puts it in place after copying the choices from the old list. The
 * functions that take an index work on s_tracks without a lock, so they and the taking belong on
 * one thread. A pointer from Solo_GetTrackEntry is good only until the list is taken or cleared.
 */
#include "solo/track_list.h"
#include "solo/runtime_events.h"
#include "solo/solo_folder.h"
#include "solo/track_pins.h"
#include "solo/track_sources.h"
#include "tracks/registry/track_credits.h"
#include "tracks/registry/track_registry.h"

#include <algorithm>
#include <stdexcept>

using nlohmann::json;

namespace {

std::vector<SoloTrackEntry> s_tracks;

SoloTrackEntry* trackAt(i32 index) { return index >= 0 && index < i32(s_tracks.size()) ? &s_tracks[std::size_t(index)] : nullptr; }

// Keeps the order of the array and skips unknown modes: relic, other, trophy gives "Relic,
// Trophy". With an empty text, SoloPublish_CycleStart won't put the track in.
std::string modesText(const json& modes) {
    static constexpr const char* Names[][2] = {{"trophy", "Trophy"}, {"vek", "VEK"}, {"relic", "Relic"}};
    std::string text;
    if (!modes.is_array()) return text;
    for (const json& mode : modes)
        for (const auto& [name, shown] : Names)
            if (mode == name) text += (text.empty() ? "" : ", ") + std::string(shown);
    return text;
}

std::optional<SoloTrackEntry> readTrack(const json& from) {
    constexpr std::size_t LongestId = 111, BuildLength = 32;
    SoloTrackEntry track = {.id = Json_Text(from, "id"),
                            .displayName = Json_Text(from, "display_name"),
                            .revision = Json_Text(from, "revision"),
                            .author = Json_Text(from, "author"),
                            .build = Json_Text(from, "build"),
                            .modes = modesText(Json_Member(from, "modes")),
                            .modeReason = Json_Text(from, "mode_reason"),
                            .hasTimeTrial = Json_Member(from, "time_trial") == json(true)};
    if (track.id.empty() || track.id.size() > LongestId) return {};
    if (track.build.size() != BuildLength) track.build.clear();
    const i32 start = Json_Int(from, "start", 0);
    // Checked before the cast, so no number outside the enum gets in; 5 gives Out. The player's
    // choice later changes `start`, while `runtimeStart` keeps the runtime's value.
    track.start = track.runtimeStart = start == 1 || start == 2 ? TrackStart(start) : TrackStart::Out;
    return track;
}

std::string idWithoutBuild(const SoloTrackEntry& track) { return track.id.substr(0, track.id.find('@')); }

void keepChoices(std::vector<SoloTrackEntry>& tracks) {
    std::multimap<std::string, const SoloTrackEntry*> old;
    // The map points into s_tracks, so the old list has to stay unchanged until the choices are
    // copied.
    for (const SoloTrackEntry& track : s_tracks) old.emplace(idWithoutBuild(track), &track);
    for (SoloTrackEntry& track : tracks) {
        const auto [first, last] = old.equal_range(idWithoutBuild(track));
        const auto same = std::find_if(first, last, [&](const auto& other) {
            const std::string& build = other.second->build;
            // Builds of one track share a key in the map, so the build decides. If either build is
            // unknown, the full ids have to match.
            return build.empty() || track.build.empty() ? other.second->id == track.id : build == track.build;
        });
        if (same == last || same->second->needsLaps != track.needsLaps) continue;
        track.start = same->second->start;
        track.laps = same->second->laps;
    }
}

struct PackageId {
    std::string key, revision;  // both empty: the track's id names no package
};
PackageId packageOf(const SoloTrackEntry& track) {
    constexpr std::string_view Package = "package/";
    const std::string id = idWithoutBuild(track);
    // For package/abc/1.0 the key is abc and the revision 1.0. An id shorter than the prefix makes
    // find return npos, so substr is not reached.
    const std::size_t slash = id.find('/', Package.size());
    if (!id.starts_with(Package) || slash == id.npos) return {};
    return {id.substr(Package.size(), slash - Package.size()), id.substr(slash + 1)};
}
std::string keyOf(const SoloTrackEntry& track) { return TrackRegistry_CanonicalKey(packageOf(track).key); }

json readDescriptor(const SoloTrackEntry& track) {
    if (track.needsLaps) return SoloFolder_ReadDescriptor(SoloFolder::NeedsLaps, track.descriptor);
    const auto [key, revision] = packageOf(track);
    json descriptor = SoloFolder_ReadDescriptor(SoloFolder::Tracks, SoloFolder_DescriptorFileName(key, revision));
    // The plain file may hold another build or be missing; its build text then differs and the
    // file beside it is read. With an unknown build, the plain file is taken as it is.
    const bool isOtherBuild = !track.build.empty() && SoloFolder_BuildText(SoloFolder_FilesOf(descriptor)) != track.build;
    return isOtherBuild ? SoloFolder_ReadDescriptor(SoloFolder::Tracks, SoloFolder_BesideFileName(key, revision, track.build)) : descriptor;
}

void readOrigin(SoloTrackEntry& track) {
    const json descriptor = readDescriptor(track);
    const auto files = SoloTracks_ReadLevVrmPins(descriptor);
    // The id check keeps out the digests of another track's descriptor. On a mismatch the fields
    // stay empty, which means unknown.
    if (!files || Json_Text(descriptor, "id") != idWithoutBuild(track)) return;
    track.levSha256 = files->levSha256;
    track.vrmSha256 = files->vrmSha256;
    const json& locator = Json_Member(descriptor, "locator");
    track.packTitle = XdeltaPack_TitleForPatch(Json_Text(locator, "patch_name"), Json_Text(locator, "patch_sha256"));
}

}  // namespace

std::vector<SoloTrackEntry> SoloImport_ReadTrackEntries(const json& answer) {
    if (!answer.is_object()) throw std::runtime_error("the list of tracks can't be read");
    std::vector<SoloTrackEntry> tracks;
    std::map<std::string, json> locators;
    if (const json& list = Json_Member(answer, "tracks"); list.is_array())
        for (const json& one : list)
            if (auto track = one.is_object() ? readTrack(one) : std::nullopt) {
                // Has to come before the move below, which takes away the id used as key.
                if (one.contains("origin")) locators[track->id] = one["origin"];
                tracks.push_back(std::move(*track));
            }
    // The call is made once, before the loop adds its first track, so it sees only the listed
    // ones. Labelling comes after, so that it gets both groups.
    for (SoloTrackEntry& track : SoloImport_ReadWaitingTracks(tracks, locators)) tracks.push_back(std::move(track));
    SoloTracks_LabelDuplicateBuilds(tracks, locators);
    for (SoloTrackEntry& track : tracks) readOrigin(track);
    return tracks;
}

void Solo_TakeTrackList(std::vector<SoloTrackEntry> tracks) {
    keepChoices(tracks);
    s_tracks = std::move(tracks);
}
void Solo_ClearTrackList() { s_tracks.clear(); }
i32 Solo_GetTrackCount() { return i32(s_tracks.size()); }
const SoloTrackEntry* Solo_GetTrackEntry(i32 index) { return trackAt(index); }

i32 Solo_CountStartTracks() {
    return i32(std::count_if(s_tracks.begin(), s_tracks.end(), [](const SoloTrackEntry& track) { return track.start != TrackStart::Out; }));
}

// Choosing a track takes its other builds and revisions out.
void SoloPublish_CycleStart(i32 index) {
    SoloTrackEntry* const track = trackAt(index);
    if (!track || track->needsLaps) return;
    if (track->modes.empty() || track->start == TrackStart::OwnPad) {
        track->start = TrackStart::Out;
        return;
    }
    const std::string key = keyOf(*track);
    for (SoloTrackEntry& other : s_tracks)
        if (&other != track && !key.empty() && keyOf(other) == key) other.start = TrackStart::Out;
    // OwnPad has returned above, so adding 1 stays inside the enum: Out becomes InPool, InPool
    // becomes OwnPad.
    track->start = TrackStart(i32(track->start) + 1);
}

void Solo_StepTrackLaps(i32 index, i32 by) {
    constexpr i32 Most = 7;
    // Moves one step at most: from 3, a `by` of 5 gives 4. The upper limit has to match
    // SoloFolder_CarryLaps, which refuses larger numbers.
    if (SoloTrackEntry* const track = trackAt(index); track && track->needsLaps) track->laps = std::clamp(track->laps + std::clamp(by, -1, 1), 1, Most);
}
