// What the program knows about pads, cups, tracks and their locations without reading a seed.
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
TrackLocations TrackLocations_OfRetail(int retailId);  // retailId: level number, 0-17
TrackLocations TrackLocations_OfVortex();
TrackLocations TrackLocations_OfSlot(int customSlot);                                    // customSlot: 1-132
TrackLocations TrackLocations_OfBlock(int block, std::string_view letterNames = "VEK");  // block: 0-9999; letterNames: three capital letters or digits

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

std::span<const GlobalCheck> Catalogue_Itemsanity();    // for each weapon the plain use, then the juiced use
std::span<const GlobalCheck> Catalogue_HitCharacter();  // by CharacterId

// Largest number of item boxes on a track of the disc if the seed picks no spots.
inline constexpr int FrozenBoxes = 15;

enum class PickupFamily { WeaponCrate, QuennaCrate, QuennaFruit };
inline constexpr std::array<std::string_view, 3> PickupFamilyKeys{"weapon_crate", "quenna_crate", "quenna_fruit"};

// Rows about single tracks. `track` is the digest of a custom track's level file, or "retail:" and the number of a track of the disc; `key` is a name like
// "velmira-heights".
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
    int since, ordinal;  // since: first version of the list with this row; ordinal: number of the crate or fruit in its family on the track, from 1
    std::array<i16, 3> pos;
};
struct SeatSpotRow {
    std::string_view track;
    int crate;  // number of a weapon crate; the item box that would replace this crate stands at `pos` instead
    std::array<i16, 3> pos;
    i16 rotY;
};
struct TrackRevisionRow {  // the rows of a track stand in the order in which seeds list its revisions
    std::string_view contentId, levSha256, revision;
};

struct CommunityTables {
    std::span<const NamedBlockRow> namedBlocks = {};
    std::span<const PickupCountRow> sanityCounts = {}, rulingCounts = {};  // crates and fruit of tracks; if both lists know a track, sanityCounts is used
    std::span<const PickupExclusionRow> exclusions = {};
    std::span<const SeatSpotRow> seatSpots = {};
    std::span<const TrackRevisionRow> revisions = {};
    std::span<const KnownPair> kestraPairs = {};  // digests of the files of the custom track Kestra Madness, one pair for each known version
};
extern CommunityTables g_communityTables;

// False when the program's tables give this track another block or title, or this block another track. The key may be the track's current or a former one.
bool NamedBlock_Agrees(std::string_view trackKey, int block, std::string_view title);
