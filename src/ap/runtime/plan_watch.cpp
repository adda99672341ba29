// Logs whether the seed can still be completed.
#include "ap/contract/plan_sweep.h"
#include "ap/contract/seed.h"
#include "ap/runtime/features.h"
#include "ap/runtime/frame_watchdog.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/log.h"
#include <tuple>

namespace {
using Progress = std::tuple<u32, i32, u32>;  // `ApItems_GetGeneration`, number of checked locations, bits of beaten bosses
// `s_seen` is the progress that was last verified, `s_latest` that of the last watched frame. They
// differ while a change is still settling.
Progress s_seen, s_latest;
i32 s_stillFrames;  // frames for which `s_latest` has stayed the same
struct {
    i32 reachable = -1, keys = -1;
} s_waiting;  // numbers in the last log line about waiting for other players; -1: none during this connection

constexpr const char* Indeterminate = "[AP VERIFY] INDETERMINATE: ";

// Empty means that the slot doesn't have this location. A location of the slot without an own
// scouted item gives 0 instead, so that it still counts as declared.
std::optional<i64> declared(i64 location) {
    if (!ApSession_IsSlotLocation(location)) return {};
    return ApAdapt_OwnScoutedItem(location).value_or(0);
}

void tellUnreachable(const SweepOutcome& outcome) {
    for (i32 i = 0; i < outcome.unreachableCount; ++i)
        ApLog_Print("[AP VERIFY]   unreachable: code %ld (content plan)\n", long(outcome.unreachable[std::size_t(i)]));
}

// With one player no item can come from elsewhere, so a blocked goal is final here and the
// unreachable locations are listed.
void tellSolo(const SweepOutcome& o) {
    ApLog_Print("[AP VERIFY] %s: goal %s, %d/%d locations reachable, Keys %d (solo: definitive)\n", o.goalReachable ? "seed OK" : "GOAL BLOCKED",
                o.goalReachable ? "reachable" : "blocked", o.reachable, o.declared, o.keys);
    if (!o.goalReachable || o.reachable < o.declared) tellUnreachable(o);
}

// A goal that is out of reach is no failure here, as other players may still send the items for
// it. That line is logged again only if one of its two numbers has changed, since the sweep runs
// after every settled change of progress.
void tellShared(const SweepOutcome& o) {
    if (o.goalReachable) {
        ApLog_Print("[AP VERIFY] seed OK from this world alone: goal reachable, %d/%d locations reachable, Keys %d (multiworld projection)\n", o.reachable,
                    o.declared, o.keys);
    } else if (o.reachable != s_waiting.reachable || o.keys != s_waiting.keys) {
        s_waiting = {o.reachable, o.keys};
        ApLog_Print("[AP VERIFY] waiting on other worlds (NORMAL in a multiworld): %d/%d locations reachable with this world's items alone, Keys %d. "
                    "Informational only; improves as items arrive from other players.\n",
                    o.reachable, o.declared, o.keys);
    }
}

void verify() {
    SweepOutcome outcome;
    const SweepOps ops{.heldCount = ApItems_Count, .declared = declared, .alreadyChecked = ApSession_IsLocationChecked};
    const i32 ofSlot = ApSession_GetSlotLocationCount();
    // The order of the tests matters: the numbers in `outcome` are used only after the sweep has
    // succeeded, and a verdict is given only if the model covers as many locations as the slot
    // has. Otherwise a location that the model lacks could make the verdict wrong.
    if (!RunContentPlanSweep(ops, outcome)) {
        ApLog_Print("%sthe content-plan model could not be built or the received-item tally overflowed. No completability claim is made for this seed.\n",
                    Indeterminate);
    } else if (outcome.declared != ofSlot) {
        ApLog_Print("%smodel covers %d/%d server-declared locations. No completability claim is made.\n", Indeterminate, outcome.declared, ofSlot);
    } else {
        ApSession_GetPlayerCount() == 1 ? tellSolo(outcome) : tellShared(outcome);
    }
}

void watch(GameState&) {
    if (!ApSession_IsSlotConnected() || !ContentPlan_IsBound() || !ApItems_AreComplete() || !ApSession_HasScoutInfo()) return;
    constexpr i32 ItemsNeed = 60;  // frames to wait: a check's item arrives a little after the check
    const Progress now{ApItems_GetGeneration(), ApSession_GetCheckedLocationCount(), ApSession_GetBossWonBits()};
    // Any change sets the count back to 0. If progress changes in frame 100 and then stays the
    // same, the count reaches 60 in frame 160, and the sweep runs there. Several items that arrive
    // in a row thus cost one sweep.
    s_stillFrames = now == s_latest ? s_stillFrames + 1 : 0;
    s_latest = now;
    // Without the comparison with `s_seen`, the sweep would run in every frame once progress has
    // settled.
    if (now == s_seen || s_stillFrames < ItemsNeed) return;
    s_seen = now;
    const ApPerfStage stage(ApStage::Verify);
    verify();
}

// Clearing `s_seen` lets the same progress be verified again after the items were forgotten. The
// empty braces set `s_waiting` back to its defaults of -1, which match no real count, so the next
// line about waiting is logged.
void forget() {
    s_seen = {};
    s_waiting = {};
}
}  // namespace

extern const ApFeature ApPlanWatch{.frame = watch, .itemsForgotten = forget};
