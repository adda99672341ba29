// What the program itself knows of the places of a seed: hub pads, cups, and for each track the locations that its races can check.
// Every number comes from core/ids/location.h. Tables about tracks of the community are data: each may be empty, and tests put in their own.
#pragma once
#include "ap/contract/plan_check.h"
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tracks/store/known_tracks.h"
#include <span>
#include <string>

struct TrackLocations {
    i64 trophy = 0, token = 0, perfect = 0, quenna = 0, cupLeg = 0, lap = 0;
    std::array<i64, 3> relics{};  // sapphire, gold, platinum
    std::array<i64, 5> podium{};
    std::array<i64, 3> letters{}, letterItems{};
};
TrackLocations TrackLocations_OfRetail(int retailId);  // level 0-17
TrackLocations TrackLocations_OfVortex();
TrackLocations TrackLocations_OfSlot(int customSlot);                                    // 1-132
TrackLocations TrackLocations_OfBlock(int block, std::string_view letterNames = "VEK");  // 0-9999; letters and digits

struct CataloguePad {
    int physical, hub, keys;
};
inline constexpr std::array<CataloguePad, 27> CataloguePads{{{0, 27, 1},  {1, 28, 2},   {2, 28, 2},   {3, 26, 0},   {4, 27, 1},   {5, 27, 1},  {6, 26, 0},
                                                             {7, 29, 3},  {8, 26, 0},   {9, 26, 0},   {10, 29, 3},  {11, 29, 3},  {12, 28, 2}, {13, 29, 3},
                                                             {14, 27, 1}, {15, 28, 2},  {16, 25, 1},  {17, 25, 1},  {18, 29, 3},  {19, 27, 1}, {21, 26, 0},
                                                             {23, 28, 2}, {100, 25, 2}, {101, 25, 2}, {102, 25, 2}, {103, 25, 2}, {104, 25, 2}}};

inline constexpr int PoolCups = 44, GemCups = 5;
struct CatalogueCup {
    std::string name;
    i64 win, sweep;
};
CatalogueCup Catalogue_PoolCup(int cup);
CatalogueCup Catalogue_GemCup(int cup);

inline constexpr std::string_view VortexId = "malgrim_vortex", VortexName = "Malgrim Vortex";
inline constexpr int VortexLaps = 3;

std::span<const GlobalCheck> Catalogue_Itemsanity();    // 22: each weapon, plain and juiced
std::span<const GlobalCheck> Catalogue_HitCharacter();  // 16: in the game's order of characters

inline constexpr int FrozenBoxes = 15;  // Loc::box 1-15 of a retail track: item boxes that stand where the game had them; the seed's checks tell which

enum class PickupFamily { WeaponCrate, QuennaCrate, QuennaFruit };
inline constexpr std::array<std::string_view, 3> PickupFamilyKeys{"weapon_crate", "quenna_crate", "quenna_fruit"};

// Rows about single tracks. A track is named by the digest of its level file, a track of the disc by "retail:" and its number.
struct NamedBlockRow {
    std::string_view key;
    int block;
    std::string_view name;
};
struct PickupCountRow {
    std::string_view track;
    std::array<int, 3> counts;  // by PickupFamily
};
struct PickupExclusionRow {
    std::string_view track;
    PickupFamily family;
    int since, ordinal;  // since: version of the list
    std::array<i16, 3> pos;
};
struct SeatSpotRow {
    std::string_view track;
    int crate;  // ordinal
    std::array<i16, 3> pos;
    i16 rotY;
};
struct TrackRevisionRow {  // in the order of a track's history
    std::string_view contentId, levSha256, revision;
};

struct CommunityTables {
    std::span<const NamedBlockRow> namedBlocks = {};
    std::span<const PickupCountRow> sanityCounts = {}, rulingCounts = {};  // the first hold where both know a track
    std::span<const PickupExclusionRow> exclusions = {};
    std::span<const SeatSpotRow> seatSpots = {};
    std::span<const TrackRevisionRow> revisions = {};
    std::span<const KnownPair> kestraPairs = {};  // the track on which the Kestra Mask is raced
};
extern CommunityTables g_communityTables;

// False when the program knows this track, or this block, otherwise. The key is today's or a former one.
bool NamedBlock_Agrees(std::string_view trackKey, int block, std::string_view title);
