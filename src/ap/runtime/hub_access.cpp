// Which doors, pads and garages of the hubs are open in a seed.
#include "ap/content/hub_travel.h"
#include "ap/contract/admission.h"
#include "ap/contract/seed.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/seed_garages.h"
#include "ap/session/ap_session.h"
#include "core/ids/level.h"
#include "core/ids/pad_number.h"
#include "core/ids/progress.h"
#include "game/asks/hub_doors.h"
#include "game/engine/cards/progress.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
struct SeedDoor {
    i32 level, number;  // number -1: all doors of the hub
    u32 bit;            // DoorBit
    i32 keys;
    i32 firstReward, lastReward;  // range of the reward bits that the game itself sets for an open door
};
// Door 4 of Driftwood Shore and all doors of Sunken Vaults share one bit, so opening one of them
// opens the others too, and each of them mirrors the whole range of reward bits.
constexpr SeedDoor Doors[] = {{Level::DriftwoodShore, 5, DoorBit::Beach5, 1, RewardBit::DoorBeach5, RewardBit::DoorBeach5},
                              {Level::DriftwoodShore, 4, DoorBit::Shared, 2, RewardBit::DoorShared4, RewardBit::DoorShared27},
                              {Level::SunkenVaults, -1, DoorBit::Shared, 2, RewardBit::DoorShared4, RewardBit::DoorShared27},
                              {Level::FrostfenReach, -1, DoorBit::Frost, 3, RewardBit::DoorFrost, RewardBit::DoorFrost},
                              {Level::PrismHollow, -1, DoorBit::Gem, 2, RewardBit::DoorGem, RewardBit::DoorGem}};

// Null for a door that isn't in the list, for example door 3 of Driftwood Shore. `ApDoor_IsOpen`
// then says no, and the other callers do nothing.
const SeedDoor* find(i32 level, i32 number) {
    const auto* const door =
        std::find_if(std::begin(Doors), std::end(Doors), [&](const SeedDoor& d) { return d.level == level && (d.number < 0 || d.number == number); });
    return door == std::end(Doors) ? nullptr : door;
}

// Keeps the old result while the room sends the items again after a new connection.
u32 openedDoors() {
    static struct {
        u64 room;
        u32 doors;
    } s_known;
    // Another room starts without open doors, or those of the old room would stay open until the
    // new items are complete.
    if (const u64 room = ContentPlan_GetRoomIdentityHash(); room != s_known.room) s_known = {room, 0};
    if (!ApItems_AreComplete()) return s_known.doors;
    s_known.doors = 0;
    // A door needs its keys and the mark that it was opened. With 1 key only the bit of `Beach5`
    // can result, even if the shared door is marked as well.
    for (const SeedDoor& door : Doors)
        if (ApItems_CountKeys() >= door.keys) s_known.doors |= door.bit & ApSession_GetOpenedDoorBits();
    return s_known.doors;
}
}  // namespace

bool ApDoor_IsOpen(i32 level, i32 number) {
    const SeedDoor* const door = find(level, number);
    if (!door || !ContentPlan_IsSeedLoaded() || !(openedDoors() & door->bit)) return false;
    // Asking also marks the door for this session; the check avoids marking it again on every
    // call.
    if (!(ApSession_GetDoorSessionBits() & door->bit)) ApSession_MarkDoorSessionBits(door->bit);
    return true;
}

void ApDoor_ReportOpened(i32 level, i32 number) {
    const SeedDoor* const door = find(level, number);
    // The keys are counted here too, so a report with too few of them doesn't complete the door.
    if (door && ContentPlan_IsSeedLoaded() && ApItems_CountKeys() >= door->keys) ApSession_MarkDoorCompleted(door->bit);
}

void ApDoor_MirrorProgressBits(i32 level, i32 number) {
    const SeedDoor* const door = find(level, number);
    if (!door || !ContentPlan_IsSeedLoaded()) return;
    const bool open = ApDoor_IsOpen(level, number);
    // Also clears the bits of a closed door, so an open door in the adventure's progress can't
    // outlast what the room says.
    for (i32 bit = door->firstReward; bit <= door->lastReward; ++bit) WordBits_Put(Progress_Adventure().rewardBits, bit, open);
}

ApHubAccess ApHub_Access() { return {.seedLoaded = ContentPlan_IsSeedLoaded(), .trackerEnabled = ContentPlan_IsBound(), .keys = ApItems_CountKeys()}; }

bool ApTracker_FillEntryLocations(const ApEntryPlace& place) {
    if (place.hub < 0 || place.hub >= i32(Hubs.size()) || ApItems_CountKeys() < Hubs[std::size_t(place.hub)].keysForTravel) return false;
    // Pad numbers from `Garage0` on stand for garages, so the difference is the garage's index,
    // and `dest` plays no part.
    if (place.pad >= PadNumber::Garage0) return ApCup_IsLegUnlocked(place.pad - PadNumber::Garage0);
    // A place whose destination differs from the plan counts as not there, even if the pad is
    // open.
    return ContentPlan_MapPad(place.pad) == place.dest && ApEntry_IsOpen(place.pad);
}
