// Reads fills (crates and letters that a custom track lacks) from the program's assets folder, for races without a seed.
#include "ap/contract/plan_json.h"
#include "ap/contract/track_fill.h"
#include "core/files.h"
#include "core/json_bounded.h"
#include "core/log.h"

#include <algorithm>

// Doesn't own its rows, so the table it points to must outlive it. While it is empty, every lookup
// returns None.
std::span<const BuiltInTrackFillRow> g_builtInTrackFills;

static constexpr std::size_t LongestFill = 131072;

static BuiltInFill readFile(const std::string& path, const BuiltInTrackFillRow& row) {
    const auto data = File_ReadWhole(path, LongestFill);
    ContentPlan_Require(data && !data->empty(), "missing or oversized bundled track fill");
    const auto fill = Json_ParseBounded({reinterpret_cast<const char*>(data->data()), data->size()}, LongestFill);
    ContentPlan_Require(fill.has_value(), "could not read bundled track fill");
    // The file carries this value itself, so the row in the table and the file must be changed
    // together.
    ContentPlan_Require(ContentPlan_Member(*fill, "fill_sha256") && (*fill)["fill_sha256"] == row.fillSha256, "bundled track fill differs from the client pin");

    BuiltInFill read;
    if (const Json* targets = ContentPlan_Member(*fill, "relic_targets"); targets && !targets->is_null()) read.relicTargets = RelicTargets_Read(*targets);
    const RelicTargets& times = read.relicTargets;
    // Absent or null targets leave the default value, which passes here; targets that were given
    // must be strict.
    ContentPlan_Require(times == RelicTargets{} || RelicTargets_AreStrict(times), "invalid bundled track fill targets");
    read.fill = ValidateTrackFill(*fill, {row.levSha256, row.vrmSha256, row.laps, times});
    return read;
}

FillResult ReadBuiltInTrackFill(const std::string& assetsFolder, std::string_view levSha256, std::string_view vrmSha256, i32 laps, FillUse use,
                                BuiltInFill& out) {
    const auto isFor = [&](const BuiltInTrackFillRow& row) {
        // The same track with another number of laps is a different fill. `use` decides which of
        // the row's two flags must be set.
        return row.levSha256 == levSha256 && row.vrmSha256 == vrmSha256 && row.laps == laps && (use == FillUse::RelicRace ? row.forRelicRaces : row.forCrates);
    };
    const auto row = std::ranges::find_if(g_builtInTrackFills, isFor);
    // None means that there is nothing to read; Refused, below, means that a row matched but its
    // file failed a check.
    if (row == g_builtInTrackFills.end() || assetsFolder.empty()) return FillResult::None;
    try {
        // `readFile` throws before this assignment if a check fails, so `out` then keeps its old
        // content.
        out = readFile(assetsFolder + "/track_fill/" + std::string(row->path), *row);
        return FillResult::Read;
    } catch (const std::exception& failure) {
        ApLog_Print("[TrackFill] bundled file refused: %s\n", failure.what());
        return FillResult::Refused;
    }
}
