// Asks the room for hints about the checks of pads.
#include "ap/contract/plan_lookups.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/tracker.h"
#include "ap/session/ap_session.h"
#include "ap/session/item_flags.h"
#include "core/ids/item.h"
#include "game/asks/seed_races.h"

#include <algorithm>
#include <vector>

using namespace ids;

namespace {
// Once padHintsProgressionOnly is set, a location whose item hasn't been scouted is passed over,
// since its flags aren't known.
bool wantsHint(i64 location) {
    if (!ApSession_IsLocationOpen(location) || ApSession_IsLocationPadHinted(location)) return false;
    const ScoutedItem* const item = ApSession_GetScoutedItem(location);
    return !ContentPlan_Options().padHintsProgressionOnly || (item && (item->flags & ItemFlag::Progression));
}

void ApTracker_PadHints(i32 pad) {
    // Longest list that goes into one ask. Locations beyond it are dropped from the end, in the
    // order of the pad's location list.
    constexpr std::size_t Most = 1216;
    const SlotOptions& options = ContentPlan_Options();
    const bool waits = options.padHintsWaitForSpoiler && ApItems_Count(Items::id(Items::WarpPadPreview)) <= 0;
    // An unknown latch ends the attempt here, because `wantsHint` could not yet tell which
    // locations were hinted before.
    if (!options.padApproachHints || waits || !ApSession_IsPadHintLatchKnown() || !ApEntry_IsOpen(pad)) return;
    std::vector<i64> locations;
    std::ranges::copy_if(ContentPlan_GetLocationList(pad), std::back_inserter(locations), wantsHint);
    locations.resize(std::min(locations.size(), Most));
    if (!locations.empty()) pad_approach_hint(pad, locations);
}
}  // namespace

void ApHint_HubPadChecks(i32 hub) {
    for (const TrackerPlace& place : ApTracker_Places())
        if (place.hub == hub && !place.isGarage()) ApTracker_PadHints(place.entry.pad);
}

void SeedPad_OnApproach(i32 pad) {
    static struct {
        i32 pad = -1;
        u64 generation = 0;
    } s_last;
    // The known latch flips the lowest bit: a generation of 6 gives 6 before the latch is known
    // and 7 after it. So a player who stays at the same pad gets another attempt when the latch
    // arrives, even without progress.
    const u64 now = ApEntry_ProgressGeneration() ^ ApSession_IsPadHintLatchKnown();
    if (s_last.pad == pad && s_last.generation == now) return;
    s_last = {pad, now};
    ApTracker_PadHints(pad);
}
