#include "solo/track_list.h"
#include "solo/runtime_events.h"
#include "tracks/registry/track_registry.h"

#include <algorithm>

using nlohmann::json;

namespace {

std::vector<SoloTrackEntry> s_tracks;

SoloTrackEntry* trackAt(i32 index) { return index >= 0 && index < i32(s_tracks.size()) ? &s_tracks[std::size_t(index)] : nullptr; }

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
    SoloTrackEntry track = {.id = Solo_JsonText(from, "id"),
                            .displayName = Solo_JsonText(from, "display_name"),
                            .revision = Solo_JsonText(from, "revision"),
                            .author = Solo_JsonText(from, "author"),
                            .build = Solo_JsonText(from, "build"),
                            .modes = modesText(Solo_JsonMember(from, "modes")),
                            .modeReason = Solo_JsonText(from, "mode_reason"),
                            .hasTimeTrial = Solo_JsonMember(from, "time_trial") == json(true)};
    if (track.id.empty() || track.id.size() > LongestId) return {};
    if (track.build.size() != BuildLength) track.build.clear();
    const i32 start = Solo_JsonInt(from, "start", 0);
    track.start = track.runtimeStart = start == 1 || start == 2 ? TrackStart(start) : TrackStart::Out;
    return track;
}

bool isSameTrack(const SoloTrackEntry& a, const SoloTrackEntry& b) {
    if (a.build.empty() || b.build.empty()) return a.id == b.id;
    return a.build == b.build && a.id.substr(0, a.id.find('@')) == b.id.substr(0, b.id.find('@'));
}

std::string keyOf(const SoloTrackEntry& track) {  // empty: it is no installed package
    constexpr std::string_view Package = "package/";
    if (!track.id.starts_with(Package)) return {};
    const std::string rest = track.id.substr(Package.size());
    return TrackRegistry_CanonicalKey(rest.substr(0, rest.find('/')));
}

}  // namespace

void SoloImport_ReadTrackEntries(const json& answer) {
    std::vector<SoloTrackEntry> tracks;
    if (const json& list = Solo_JsonMember(answer, "tracks"); list.is_array())
        for (const json& one : list)
            if (auto track = one.is_object() ? readTrack(one) : std::nullopt) tracks.push_back(std::move(*track));
    for (SoloTrackEntry& track : tracks) {
        const auto old = std::find_if(s_tracks.begin(), s_tracks.end(), [&](const SoloTrackEntry& other) { return isSameTrack(track, other); });
        if (old != s_tracks.end()) track.start = old->start;
    }
    s_tracks = std::move(tracks);
}

void Solo_ClearTrackList() { s_tracks.clear(); }
i32 Solo_GetTrackCount() { return i32(s_tracks.size()); }
const SoloTrackEntry* Solo_GetTrackEntry(i32 index) { return trackAt(index); }

i32 Solo_CountStartTracks() {
    return i32(std::count_if(s_tracks.begin(), s_tracks.end(), [](const SoloTrackEntry& track) { return track.start != TrackStart::Out; }));
}

// Out, in the pool, with a pad of its own, out. Of several builds of a track only one is chosen.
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
    track->start = TrackStart(i32(track->start) + 1);
}

void Solo_StepTrackLaps(i32 index, i32 by) {
    constexpr i32 Most = 7;
    if (SoloTrackEntry* const track = trackAt(index); track && track->needsLaps) track->laps = std::clamp(track->laps + std::clamp(by, -1, 1), 1, Most);
}
