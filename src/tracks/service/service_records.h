// Reads values from the JSON of the track service and of the track repository (`Publisher::CataloguePath`).
#pragma once
#include "tracks/race_data.h"
#include "tracks/registry/consent.h"
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

inline constexpr i32 MostTrackFileBytes = 8 << 20, MostMusicBytes = 1 << 20;

struct DedavMediaFile {
    i32 id = 0;  // number of the download; 0: none, or a file of the repository
    i32 size = 0;
    u32 crc32 = 0;
    std::string path;    // empty: the file isn't hosted
    std::string sha256;  // empty: unknown

    bool isHosted() const { return !path.empty() && size > 0; }
};

namespace DedavMode {
inline constexpr u32 Arcade = 0x1, TimeTrial = 0x2, RelicRace = 0x4, VekChallenge = 0x8, CrystalChallenge = 0x10, Battle = 0x20;
}

nlohmann::json ServiceJson_Parse(const std::vector<u8>& body);  // throws if the text isn't JSON or is nested too deeply

i32 DedavJson_ReadSourceInteger(const nlohmann::json& value, i32 most);  // throws unless the value is an integer from 1 to `most`
std::string DedavJson_ReadTitleText(const nlohmann::json& value);
std::string DedavJson_ReadVersionText(const nlohmann::json& value);
std::string DedavJson_ReadAuthorText(const nlohmann::json& value, bool mayBeEmpty);
std::string DedavJson_ReadPinText(const nlohmann::json& value, const char* sentence);
u32 DedavJson_ReadModeTags(const nlohmann::json& value);  // bits of DedavMode; skips unknown tags

DedavPermission DedavPermission_Get(const nlohmann::json& track);
// changes nothing unless the track has three valid relic times
void DedavTargetTimes_Read(const nlohmann::json& track, TrackRaceData& race);

DedavMediaFile DedavMediaFile_ReadPinnedFile(const nlohmann::json& entry);
std::string DedavMediaFile_Path(i32 trackId, int apiVersion, i32 id);
DedavMediaFile DedavMediaFile_ReadDownload(const nlohmann::json& row, i32 trackId, int apiVersion);
// `id` is 0 if there is no current music to download, or more than one. Throws if the music's record is damaged.
DedavMediaFile DedavMediaFile_FindCurrentMusic(const nlohmann::json& downloads, i32 trackId, int apiVersion, const std::string* version = nullptr);
