// The fill of a custom track: crates and letters that are added because the track's own level lacks them.
#pragma once
#include "core/types.h"
#include <array>
#include <nlohmann/json_fwd.hpp>
#include <span>
#include <string>
#include <string_view>
#include <vector>

using Json = nlohmann::json;

struct FillPlace {
    i16 x, y, z, rotX, rotY, rotZ;
};
struct FillTimeCrate {
    FillPlace place;
    u8 seconds;  // seconds for which the clock stands still when the crate is broken: 1 to 3
};
struct RelicTargets {  // times to beat for the three relics, in ticks of 1/960 s
    i32 sapphire = 0, gold = 0, platinum = 0;
    bool operator==(const RelicTargets&) const = default;
};
RelicTargets RelicTargets_Read(const Json& targets);       // throws a Refusal unless each time is between one tick and one hour
bool RelicTargets_AreStrict(const RelicTargets& targets);  // true: gold asks for less time than sapphire, and platinum for less than gold
struct TrackFill {
    static constexpr std::size_t MostTimeCrates = 127, MostWeaponCrates = 80, MostFruitCrates = 16;
    std::vector<FillTimeCrate> timeCrates;
    std::vector<FillPlace> weaponCrates;
    std::vector<FillPlace> letters;  // places of V, E and K, in this order; empty: the fill has no letters
    std::vector<FillPlace> fruitCrates;
};

struct TrackFillTarget {  // what a fill must agree with: the track's files, laps and relic times
    std::string_view levSha256, vrmSha256;
    i32 laps;
    RelicTargets relicTargets;
};
std::array<i16, 3> ContentPlan_ReadFillPosition(const Json& axes);  // reads three 16-bit numbers: a position in a level, or three angles

TrackFill ValidateTrackFill(const Json& fill, const TrackFillTarget& target);  // throws a Refusal that names the first broken rule

// A fill that the program knows, as a file in the assets folder. The file is refused if its member "fill_sha256" isn't `fillSha256`; that is the digest of the
// file's other members, not of the whole file.
struct BuiltInTrackFillRow {
    std::string_view levSha256, path, fillSha256;  // path: in the assets folder, below "track_fill"
    i32 laps;
    std::string_view vrmSha256;
    bool forRelicRaces, forCrates;
};
extern std::span<const BuiltInTrackFillRow> g_builtInTrackFills;

struct BuiltInFill {
    TrackFill fill;
    RelicTargets relicTargets;
};
enum class FillUse { RelicRace, Crates };
enum class FillResult { None, Refused, Read };  // None: no built-in fill suits the track, or there is no assets folder
FillResult ReadBuiltInTrackFill(const std::string& assetsFolder, std::string_view levSha256, std::string_view vrmSha256, i32 laps, FillUse use,
                                BuiltInFill& out);
