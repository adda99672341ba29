/*
 * Decides whether a weapon crate holds a Mask on one level, and keeps a Mask in the player's empty
 * weapon slot on another track. `ApKestra_HoldsMask` counts the level's crates at the first query
 * that needs them, lets `KestraRow_Find` pick the row of four, and then just compares pointers.
 * The refill runs from the frame hook and doesn't use the crates. A level load or a restored state
 * clears what both remember.
 */
#include "ap/runtime/kestra.h"

#include "ap/contract/location_catalogue.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_rules.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "core/ids/model.h"
#include "core/log.h"
#include "game/asks/crates.h"
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/game_globals.h"
#include "game/world/race/checkpoints.h"
#include "tracks/runtime/active_track.h"

#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

using namespace ids;

namespace {
constexpr std::size_t MostCrates = 64;
constexpr i32 Neighbourhood = 64, Beginning = 8;  // the row of Mask crates: at most 1/64 of a lap long, in the first 1/8 of the lap

// Parallel lists: the same index means the same crate in both, and `KestraRow` gives its result as
// such indices.
struct Crates {
    std::vector<const InstanceDef*> all;
    std::vector<i32> distances;
};

// Takes the distance of the nearest checkpoint, so crates near the same checkpoint get equal
// values. `track` must not be empty, because the result of the search is dereferenced. The
// products are i64, as a difference above 46340 would overflow i32 when squared.
i32 distanceLeft(std::span<const Checkpoint> track, const SVec3& place) {
    const auto squared = [&](const Checkpoint& point) {
        const i64 x = point.position.x - place.x, y = point.position.y - place.y, z = point.position.z - place.z;
        return x * x + y * y + z * z;
    };
    return std::ranges::min_element(track, {}, squared)->distance;
}

bool collect(const LevelHeader& level, Crates& crates) {
    const std::span<const Checkpoint> track = Track_Checkpoints(&level);
    const InstanceDef* const all = Level_Part(&level, level.instances, level.instanceCount);
    if (track.empty() || !all) {
        ApLog_WriteLine("[AP KESTRA] refused: no checkpoint chain or no level instances\n");
        return false;
    }
    for (const InstanceDef& object : std::span(all, level.instanceCount)) {
        const ModelRecord* const model = Level_Part(&level, object.model);
        if (!model || model->id != Model::WeaponCrate) continue;
        // Tested after the model, so other objects don't use up the limit. The 65th weapon crate
        // refuses the whole level, since a row chosen from part of the crates could be wrong.
        if (crates.all.size() == MostCrates) {
            ApLog_Print("[AP KESTRA] refused: more than %d weapon crates on levelID %d, census would be truncated\n", int(MostCrates), Level::OgusZiggurat);
            return false;
        }
        crates.all.push_back(&object);
        crates.distances.push_back(distanceLeft(track, object.position));
    }
    return true;
}

// `row` points into the loaded level and must not outlive it. `isCounted` is separate from an
// empty row so that a refused level isn't counted again at each query.
struct {
    bool isCounted = false;
    std::vector<const InstanceDef*> row;  // the crates that the item Kestra Helper fills with Masks; empty: not found
} s_crates;

void tell(const KestraRow& row, const std::vector<i32>& distances, i32 length) {
    if (row.refusal == KestraRow::None) {
        const auto at = [&](std::size_t i) { return long(distances[std::size_t(row.crates[i])]); };
        return ApLog_Print("[AP KESTRA] row selected on levelID %d from %d crates (trackLen=%ld): distToFinish %ld/%ld/%ld/%ld\n", Level::OgusZiggurat,
                           int(distances.size()), long(length), at(0), at(1), at(2), at(3));
    }
    ApLog_Print("[AP KESTRA] refused: rc=%d crates=%d trackLen=%ld -- the four-box row could not be identified, every box stays vanilla\n", row.refusal,
                int(distances.size()), long(length));
    for (std::size_t i = 0; i < distances.size(); ++i) ApLog_Print("[AP KESTRA]   crate %d distToFinish=%ld\n", int(i), long(distances[i]));
}

void countCrates(const GameState& game) {
    // Marked as counted before the tests below, so an early return also settles the answer: no
    // row.
    s_crates = {.isCounted = true, .row = {}};
    Crates crates;
    if (game.levelId != Level::OgusZiggurat || !game.level || !collect(*game.level, crates)) return;
    // The first checkpoint's distance serves as the length of the lap. `collect` has made sure
    // that there is one.
    const i32 length = Track_Checkpoints(game.level).front().distance;
    const KestraRow row = KestraRow_Find(crates.distances, length);
    tell(row, crates.distances, length);
    if (row.refusal == KestraRow::None)
        for (const i32 place : row.crates) s_crates.row.push_back(crates.all[std::size_t(place)]);
}

// What was logged last, so that the message is written when the answer changes and not on each
// frame.
enum class Told { Nothing, Waits, Keeps } s_told;

bool isOnMadness() {
    const VerifiedPackage* const track = ActiveTrack_Package();
    // Both files of the track must match a known pair by their hashes.
    return track && KnownTracks_IsPairOf(g_communityTables.kestraPairs, track->report.levSha256, track->report.vrmSha256);
}

bool mayHaveMask() {  // if weapons are items, the player must have received the Mask
    const bool isFree = !ApSession_IsSlotLocation(Loc::itemsanity(1, false)), has = isFree || ApItems_Count(Items::weapon(Weapon::Mask)) > 0;
    const Told now = has ? Told::Keeps : Told::Waits;
    if (std::exchange(s_told, now) != now)
        ApLog_Print("[AP KESTRA MADNESS] on Kestra Madness: %s\n", has ? "the weapon slot keeps a Mask" : "waiting for the Mask item (Itemsanity)");
    return has;
}

void refill(GameState& game) {
    constexpr u32 NotRunning = 0x2020204F;  // GameMode bits of pauses, the intro flight, menus, the end of the race and cutscenes
    Driver* const player = game.drivers[0];
    if (!player || Globals().loadStep != LoadStep::None || game.startCountdown > 0 || (game.gameMode & NotRunning)) return;
    if (!isOnMadness() || !mayHaveMask()) return;
    const bool drives = player->kartState == KartState::Driving || player->kartState == KartState::Drifting;
    // The slot must be completely empty, with no hit waiting and no Mask at work, so the refill
    // doesn't replace a weapon or hand out a second Mask while one is on.
    if (!drives || player->weaponKind != Weapon::None || player->weaponCount || player->pendingHitKind || (player->kartFlags & KartFlag::MaskOn)) return;
    player->weaponKind = Weapon::Mask;
    player->weaponCount = 1;
}

void forget(GameState&) {
    s_crates = {};
    s_told = Told::Nothing;
}
}  // namespace

extern const ApFeature ApKestra{.frame = refill, .levelLoaded = forget, .stateRestored = forget};

// With a lap of 64000, crates with at least 56000 left are candidates. 63000, 62800, 62600 and
// 62400 span 600, within the limit of 1000. A fifth at 61500 is just 900 behind the fourth, so the
// row is refused as NotAlone; at 61300 it is far enough away.
KestraRow KestraRow_Find(std::span<const i32> distances, i32 lapLength) {
    if (lapLength <= 0) return {KestraRow::NoTrack, {}};
    std::vector<i32> early;  // indices in `distances` of the crates in the first 1/8 of the lap
    for (i32 i = 0; i < i32(distances.size()); ++i)
        if (distances[std::size_t(i)] >= lapLength - lapLength / Beginning) early.push_back(i);
    const auto left = [&](std::size_t i) { return distances[std::size_t(early[i])]; };
    // The most distance left comes first, which is driving order; equal distances keep their order
    // in the list. `left` reads `early` by reference, so it sees the sorted order from here on.
    std::ranges::stable_sort(early, std::greater(), [&](i32 i) { return distances[std::size_t(i)]; });
    KestraRow row;
    // Must come before the tests below, which read the fourth entry.
    if (early.size() < row.crates.size()) return {KestraRow::TooFew, {}};
    if (left(0) - left(3) > lapLength / Neighbourhood) return {KestraRow::TooLong, {}};
    if (early.size() > row.crates.size() && left(3) - left(4) <= lapLength / Neighbourhood) return {KestraRow::NotAlone, {}};
    std::copy_n(early.begin(), row.crates.size(), row.crates.begin());
    return row;
}

bool ApKestra_HoldsMask(const Instance& crate) {
    const GameState& game = Game();
    if (game.levelId != Level::OgusZiggurat || !ApItems_Count(Items::id(Items::KestraHelper)) || !Race_AllowsChecks()) return false;
    if (!s_crates.isCounted) countCrates(game);
    // Compares addresses, so it depends on the crate's definition being the very object in the
    // level that was counted.
    return std::ranges::find(s_crates.row, crate.definition.get()) != s_crates.row.end();
}
