/*
 * Converts race times between hundredths and 960ths of a second, and keeps a track's own targets
 * as one line of JSON in its folder. Saving and loading share `lineOf`, so a file counts only if
 * it equals the line made from its times and the track's present digests.
 */
#include "tracks/store/relic_times.h"

#include "core/files.h"

#include <algorithm>
#include <cstdio>

static constexpr std::size_t MostFileBytes = 512;

// Rounds up so that `toCentis`, which rounds down, gives the same hundredths back: 1 becomes (96 +
// 9) / 10 = 10, and 10 * 100 / 960 is 1 again.
i32 RelicTicks::fromCentis(i32 centis) { return centis < 1 || centis > 359'999 ? -1 : (centis * 96 + 9) / 10; }
i32 RelicTicks::toCentis(i32 ticks) { return ticks < 0 ? 0 : i32(i64(ticks) * 100 / 960); }

bool RelicTimes_AreValid(const TrackRaceData& times) { return times.hasTargets() && times.sapphire <= RelicTicks::Most; }

static std::string fileOf(const ManagerPackageState& track) { return Path_Join(track.folder, "manager-relic-times.json"); }

static std::string lineOf(const ManagerPackageState& track, const TrackRaceData& times) {
    char line[MostFileBytes];
    std::snprintf(line, sizeof line,
                  "{\"schema_version\": 1, \"lev_sha256\": \"%s\", \"vrm_sha256\": \"%s\", \"sapphire\": %d, \"gold\": %d, \"platinum\": %d}\n",
                  track.levSha256.c_str(), track.vrmSha256.c_str(), times.sapphire, times.gold, times.platinum);
    return line;
}

// Accepts only the exact line that `RelicTimes_Save` writes.
std::optional<TrackRaceData> RelicTimes_Load(const ManagerPackageState& track) {
    const std::string text = File_ReadText(fileOf(track), MostFileBytes);
    TrackRaceData times;
    const std::size_t at = text.find("\"sapphire\"");
    if (at == text.npos) return {};
    // Seven digits are enough for 3456000 and too few to overflow an i32.
    const int count = std::sscanf(text.c_str() + at, "\"sapphire\": %7d, \"gold\": %7d, \"platinum\": %7d}", &times.sapphire, &times.gold, &times.platinum);
    // The comparison also drops times that were saved for other level files.
    if (count != 3 || !RelicTimes_AreValid(times) || text != lineOf(track, times)) return {};
    return times;
}

bool RelicTimes_Save(const ManagerPackageState& track, const TrackRaceData& times) {
    return track.state == ManagerState::Ready && RelicTimes_AreValid(times) && File_WriteTextWhole(fileOf(track), lineOf(track, times)) == FileError::None;
}
// A file that is already missing counts as cleared.
bool RelicTimes_Clear(const ManagerPackageState& track) { return Plat_Stat(fileOf(track)).kind == PlatKind::Missing || File_Delete(fileOf(track)); }
