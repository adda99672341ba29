// Information from the author of a disc patch about its tracks: a JSON file beside the patch, made for that patch alone.
#pragma once
#include "tracks/race_data.h"
#include <map>
#include <string>
#include <string_view>

struct PackTrackSettings {
    std::string title, author, version, trackKey;  // empty: not given
    TrackRaceData race = {};                       // laps 0: not given
    bool hasTargets = false;
    bool excludesRelic = false, excludesLetters = false;
};
struct PackDescriptor {
    std::string sha256, title, author, sourceUrl;
    std::map<i32, PackTrackSettings> tracks;  // key: number in the archive
};
inline constexpr std::size_t MostDescriptorBytes = 256 << 10;

PackDescriptor PackDescriptor_Read(std::string_view text, std::string_view patchSha256);  // throws if anything is wrong
