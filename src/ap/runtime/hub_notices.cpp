// Notices about garages, doors, pads and other places that have opened.
#include "ap/contract/content_plan.h"
#include "ap/contract/entry_progress.h"
#include "ap/contract/seed.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/features.h"
#include "ap/runtime/hub_names.h"
#include "ap/runtime/needed_tracks.h"
#include "ap/runtime/quenna_shop.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/requirement_text.h"
#include "ap/runtime/seed_garages.h"
#include "ap/session/ap_session.h"
#include "core/ids/level.h"
#include "core/ids/location.h"
#include "game/asks/hub_doors.h"

#include <algorithm>
#include <array>

using namespace ids;

namespace {
constexpr std::size_t LongestName = 24;
constexpr i32 Pads = ContentPlan::Pads, HubCount = i32(Hubs.size());

struct Opened {
    std::array<bool, GarageCount> garages{};
    std::array<bool, HubCount> hubs{};
    std::array<i32, Pads> stages{};    // by pad: 0 closed, 1 open, 2 second stage open
    std::array<i32, HubCount> shop{};  // number of unlocked slots of the shop in each hub, bought ones included
    bool isShopKnown = false;          // false: the numbers in `shop` aren't known yet
};

// What the next look is compared with. The generation ~0 stands for no look yet and so makes
// `watch` look again.
struct {
    Opened opened;
    u64 generation = ~u64(0);
    bool isKnown = false;  // false: the room was just joined, and what is open already is no news
} s_last;

const PlanPad& padAt(i32 slot) { return ContentPlan_Get().pads[std::size_t(slot)]; }

i32 stageOf(const PlanPad& pad) {
    if (!ApEntry_IsOpen(pad.physical)) return 0;
    const PlanPad::Rule& second = pad.secondStageRule;
    // The second stage needs an open pad first; a pad without a rule for it stays at 1 however far
    // the player gets.
    return pad.twoStage && second.present && ApProgress_CountForRule(second, ApEntry_Progress()) >= second.count ? 2 : 1;
}

i32 onSale(i32 hub) {
    i32 count = 0;
    for (const PlanShopSlot& slot : QuennaShop_Slots(Hubs[std::size_t(hub)].level)) count += ApSession_GetQuennaBanked() >= slot.unlockBanked;
    return count;
}

Opened look() {
    Opened now;
    // Carries the old numbers over while the shop isn't known. With zeros instead, the whole stock
    // would seem new as soon as it is known again.
    now.shop = s_last.opened.shop;
    now.isShopKnown = s_last.opened.isShopKnown || ApSession_IsQuennaShopKnown();
    for (i32 garage = 0; garage < GarageCount; ++garage) now.garages[std::size_t(garage)] = ApCup_IsLegUnlocked(garage);
    for (i32 hub = 0; hub < HubCount; ++hub) {
        now.hubs[std::size_t(hub)] = ApItems_CountKeys() >= Hubs[std::size_t(hub)].keysForTravel;
        if (ApSession_IsQuennaShopKnown()) now.shop[std::size_t(hub)] = onSale(hub);
    }
    for (i32 slot = 0; slot < Pads; ++slot) now.stages[std::size_t(slot)] = stageOf(padAt(slot));
    return now;
}

std::string cut(std::string_view name) { return ApFeed_Filter(name, LongestName); }
// The message already names the first place, so 3 places give " (+2 MORE)" and a single one gives
// nothing.
std::string andMore(i32 count) { return count > 1 ? " (+" + std::to_string(count - 1) + " MORE)" : ""; }

// Names the character who sits in the garage, which needn't be its own boss. `GarageSign_Find`
// doesn't return null here, because `watch` stops early without a bound plan and the index stays
// below `GarageCount`.
void tellGarages(const Opened& before, const Opened& now) {
    for (std::size_t garage = 0; garage < now.garages.size(); ++garage)
        if (now.garages[garage] && !before.garages[garage])
            ApFeed_PushText(cut(std::string(RacerNames[std::size_t(GarageSign_Find(i32(garage))->character)])) + " GARAGE OPEN");
}

// Pads that open together with the door of their hub are counted in the same message.
void tellHubs(const Opened& before, const Opened& now) {
    for (i32 hub = 0; hub < HubCount; ++hub) {
        if (!now.hubs[std::size_t(hub)] || before.hubs[std::size_t(hub)]) continue;
        // Counts only pads that were closed in the previous look; three of them give " (+3 PADS)".
        i32 pads = 0;
        for (i32 slot = 0; slot < Pads; ++slot)
            pads += padAt(slot).hub == Hubs[std::size_t(hub)].level && now.stages[std::size_t(slot)] && !before.stages[std::size_t(slot)];
        const std::string more = pads ? " (+" + std::to_string(pads) + (pads == 1 ? " PAD)" : " PADS)") : "";
        ApFeed_PushText(cut(ApHub_Name(hub)) + " DOOR OPEN" + more);
    }
}

void tellPads(const Opened& before, const Opened& now, i32 stage) {
    std::string first;
    i32 count = 0;
    for (i32 slot = 0; slot < Pads; ++slot) {
        const PlanPad& pad = padAt(slot);
        // Works only while the levels in `Hubs` have consecutive numbers in the order of the list,
        // and each pad belongs to one of them.
        const std::size_t hub = std::size_t(pad.hub - Hubs[0].level);
        // Such a pad is already counted by `tellHubs`. This holds only for stage 1: a pad that
        // goes from 0 to 2 at once is still told as stage 2, and without a newly opened door it
        // gets both messages.
        const bool withDoor = stage == 1 && now.hubs[hub] && !before.hubs[hub];
        if (now.stages[std::size_t(slot)] < stage || before.stages[std::size_t(slot)] >= stage || withDoor) continue;
        if (!count++) first = ApHub_DestinationName(pad);
    }
    if (!count) return;
    ApFeed_PushText(cut(first) + (stage == 2 ? " STAGE 2 OPEN" : " OPEN") + andMore(count));
}

void tellShop(const Opened& before, const Opened& now) {
    // Until the shop was known once, the old numbers are mere zeros, and the first real ones would
    // all be told as news.
    if (!before.isShopKnown) return;
    std::string first;
    i32 count = 0;
    for (i32 hub = 0; hub < HubCount; ++hub)
        if (now.shop[std::size_t(hub)] > before.shop[std::size_t(hub)] && !count++) first = ApHub_Name(hub);
    if (count) ApFeed_PushText(cut(first) + " SHOP STOCK OPEN" + andMore(count));
}

void tellFinalChallenge() {
    const i64 location = Loc::boss(PlanEncounter::ZyroxFinal);
    // Asks the session whether the message was shown instead of comparing two looks, so it can
    // also appear right after joining a room, and isn't repeated once it is marked.
    if (!ApSession_IsFinalSceneKnown() || ApSession_IsFinalOpenMessageShown() || !ContentPlan_Get().encounters[PlanEncounter::ZyroxFinal].present) return;
    if (!ApGoal_FinalOpen() || ApLogic_LocationStatus(location) == LogicStatus::OutOfLogic) return;
    ApFeed_PushText("Zyrox Final Challenge is open");
    ApSession_MarkFinalOpenMessageShown();
}

// Garages count as closed while their custom tracks are checked, so their opening afterwards is no news.
bool isStillChecking() { return std::ranges::find(NeededTracks_Get(), ManagerState::Verifying, &NeededTrack::state) != NeededTracks_Get().end(); }

void watch(GameState&) {
    // While items are still arriving, places would seem closed, and their opening would be told
    // again. The custom tracks matter only for the first look, which sets what counts as already
    // open.
    if (!ContentPlan_IsBound() || !ApItems_AreComplete() || (!s_last.isKnown && isStillChecking())) return;
    // Changes when something that `look` reads has changed, which spares the full look in most
    // frames. The shift leaves the lowest bit to the shop flag: 5 banked and a known shop give 10
    // ^ 1 = 11, which is then mixed with the generation of the progress.
    const u64 banked = u64(ApSession_GetQuennaBanked()), generation = ApEntry_ProgressGeneration() ^ banked << 1 ^ ApSession_IsQuennaShopKnown();
    if (generation == s_last.generation) return;
    // `look` reads the shop numbers in `s_last`, so both states must be taken before the next line
    // replaces it. On the first look `before` equals `now`, so the comparisons find no news.
    const Opened now = look(), before = s_last.isKnown ? s_last.opened : now;
    s_last = {now, generation, true};
    tellGarages(before, now);
    tellHubs(before, now);
    tellPads(before, now, 1);
    tellPads(before, now, 2);
    tellShop(before, now);
    tellFinalChallenge();
}
}  // namespace

// After a new connection to the same room, places that were open before are no news.
extern const ApFeature ApHubNotices{.frame = watch, .itemsForgotten = [] { s_last.generation = ~u64(0); }, .otherRoom = [] { s_last = {}; }};
