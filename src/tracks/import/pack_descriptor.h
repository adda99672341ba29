// Information about the tracks of a disc patch, as JSON.
#pragma once
#include "tracks/race_data.h"
#include <map>
#include <string>
#include <string_view>

struct PackTrackSettings {
    std::string title, author, version, trackKey;  // empty: not given
    TrackRaceData race = {};                       // 0 laps: not given; the relic times only count if `hasTargets` is true
    bool hasTargets = false;
    bool excludesRelic = false, excludesLetters = false;
};
struct PackDescriptor {
    std::string sha256, title, author, sourceUrl;
    std::map<i32, PackTrackSettings> tracks;  // key: index of the level's file in the patched disc's archive
};
inline constexpr std::size_t MostDescriptorBytes = 256 << 10;

PackDescriptor PackDescriptor_Read(std::string_view text, std::string_view patchSha256);  // throws if anything is wrong, or if the text is about another patch
