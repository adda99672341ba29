/*
 * Gives each dropped weapon one of a fixed number of places and forces out old weapons when places
 * run short. A place is a node that moves between the free and the taken list, together with the
 * record of the same index in RaceProgress. HomingList_Reset must run first, as it fills the free
 * list. Losing a place does not destroy the weapon here: it only sets weapon->end, which the
 * weapon's own update reads to blow it up.
 */
#include "game/world/weapons/drop_list.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/race/track_names.h"
#include "game/world/weapons/weapon_objects.h"

#include <algorithm>
#include <cstring>
#include <iterator>

using namespace ids;

namespace {
DropNode* nodeOf(const DroppedWeapon* weapon) {
    for (DropNode* node = Drops().taken.first.as<DropNode>(); node; node = node->next)
        if (node->owner.get() == weapon) return node;
    return nullptr;
}
DropRecord& recordOf(const DropNode* node) { return Race_Progress().dropped[node - Drops().node]; }

i32 placesFor(const GameState& game) {
    if (game.gameMode & GameMode::Crystal) return 40;
    if (!(game.gameMode & GameMode::BossRace)) return 10;
    // a boss whom a seed has moved to another track may drop as many weapons as on the home track
    const i32 track = ApCup_BossTrackOr(CustomTrack_LevelIdOrCustom());
    return track == LevelOfBoss[int(BossId::ScalySal)] ? 3 : track == LevelOfBoss[int(BossId::LoonyLope)] ? 7 : 10;
}
}  // namespace

void HomingList_Reset(GameState& game) {
    std::memset(static_cast<void*>(&Drops()), 0, sizeof(DropList));
    std::memset(static_cast<void*>(&Race_Progress()), 0, sizeof(RaceProgress));
    Game().race.currentShooter = nullptr;
    // Only this many nodes enter the free list, so their number is the limit for the whole race.
    List_PushItems(Drops().free, Drops().node, sizeof(DropNode), u32(placesFor(game)));
}

void SlotPool_Acquire(DroppedWeapon* weapon) {
    DropList& drops = Drops();
    // New nodes go to the front of the taken list, so the last one holds the oldest weapon. Its
    // release frees the node for the pop below.
    if (!drops.free.last && drops.taken.last) SlotPool_Release(drops.taken.last.as<DropNode>()->owner);
    auto* const node = static_cast<DropNode*>(List_PopBack(drops.free));
    if (!node) return;
    node->owner = weapon;
    recordOf(node) = {};
    List_PushFront(drops.taken, node);
}

void SlotPool_Release(DroppedWeapon* weapon) {
    DropNode* const node = nodeOf(weapon);
    // A weapon that lost its place earlier has no node, so a second release, as when its thread
    // ends, does nothing.
    if (!node) return;
    recordOf(node) = {};
    node->owner = nullptr;
    List_Unlink(Drops().taken, node);
    List_PushFront(Drops().free, node);
    if (weapon) weapon->end = DropEnd::PlaceNeeded;
}

void SlotPool_Fill(DroppedWeapon* weapon, Instance* object) {
    const Driver* const shooter = Game().race.currentShooter;
    DropNode* const node = nodeOf(weapon);
    if (!node || !shooter || shooter != weapon->owner.get() || shooter->driverId >= 8) return;
    const DriverProgress& r = Race_Progress().driver[shooter->driverId];
    if (!r.accepted) return;
    DropRecord& record = recordOf(node);
    record.object = object;
    record.driver = weapon->owner;
    record.total = r.total;
    std::copy(std::begin(r.position), std::end(r.position), record.position);
    std::copy(std::begin(r.direction), std::end(r.direction), record.direction);
}

void SlotPool_ReleaseLeftBehind(const Driver& driver, i64 total, i32 lapLength) {
    constexpr i32 One = 4096;
    for (DropNode *node = Drops().taken.first.as<DropNode>(), *next; node; node = next) {
        // The release below moves the node to the free list and changes its links, so the next
        // node is read first.
        next = node->next;
        const DropRecord& drop = recordOf(node);
        if (drop.driver.get() != &driver || !drop.object) continue;
        const LVec3& at = drop.object->matrix.t;
        const i64 along = (i64(at.x - drop.position[0]) * drop.direction[0] + i64(at.y - drop.position[1]) * drop.direction[1] +
                           i64(at.z - drop.position[2]) * drop.direction[2]) /
                          One;
        // Movement against the noted direction counts as way forward, up to an eighth of a lap.
        // With lapLength 8000, a drop at 1000 and total 5200, a weapon that has not moved gives 2
        // * 4200 = 8400 and goes. One that moved 300 that way gives 2 * 3900 = 7800 and stays.
        const i64 moved = std::clamp<i64>(-along, -(lapLength / 8), lapLength / 8);
        if (2 * (total - drop.total - moved) < lapLength) continue;
        DroppedWeapon* const weapon = node->owner;
        SlotPool_Release(weapon);
        // This must follow the release, which has just set PlaceNeeded.
        if (weapon) weapon->end = DropEnd::LeftBehind;
    }
}
