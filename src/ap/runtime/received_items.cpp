#include "ap/runtime/received_items.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/effect_marker.h"
#include "ap/runtime/features.h"
#include "ap/runtime/frame_watchdog.h"
#include "ap/runtime/item_log.h"
#include "ap/runtime/race_rules.h"
#include "ap/session/ap_session.h"
#include "ap/session/item_flags.h"
#include "core/ids/item.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include <deque>
#include <map>
#include <numeric>
#include <optional>
#include <utility>

using namespace ids;

namespace {
// MostSeenInFrame also counts items that have already had their effect.
constexpr int MostInFrame = 32, MostSeenInFrame = 2000;

struct Tally {
    std::array<i32, Items::TallyCount> counts{};  // number of copies of each item; index: the item's offset from Items::Base
    std::map<i64, i32> others, ofLogic;
};
struct Received {
    Tally held;
    std::optional<Tally> anew;  // new count while the room sends all items again; until the count is complete, `held` applies
    bool isComplete = false;
    i64 lastOfSync = -1;  // index of the newest item that was taken before `isComplete` became true
};
Received s_received;
std::deque<ReceivedItem> s_effects;  // received items that `applyEffects` has not handled yet
std::optional<u64> s_room;           // `ApSession_GetRoomFeedToken` of the joined room; another token means another room
u32 s_generation;

i32 at(int offset) { return s_received.held.counts[std::size_t(offset)]; }
Tally& counted() { return s_received.anew ? *s_received.anew : s_received.held; }

std::array<i32, ItemColours> colours(int first) {
    std::array<i32, ItemColours> counts;
    for (int i = 0; i < ItemColours; ++i) counts[std::size_t(i)] = at(first + i);
    return counts;
}

i32 count(i64 item) {
    const i64 offset = item - Items::Base;
    return offset >= 0 && offset < Items::TallyCount ? ++counted().counts[std::size_t(offset)] : ++counted().others[item];
}

void subscribe() {  // The room must be asked for the player's stored choices after each new connection.
    difficulty_subscribe(-1);
    character_subscribe(-1);
    editstats_subscribe();
    statselect_subscribe();
}

void forgetConnection() {
    s_effects.clear();
    EffectMarker_Forget();
    ApCheck_ForgetToldRungs();
    Features_OnItemsForgotten();
}

void leaveRoom() {
    s_received = {};
    s_room.reset();
    ++s_generation;
    forgetConnection();
    Features_OnOtherRoom();
}

void startAnew() {
    ApLog_WriteLine("[AP NET] fresh connect -> reset received-item tally + session state\n");
    s_received = {.held = std::move(s_received.held), .anew = Tally{}};
    forgetConnection();
    subscribe();
}

// Also notices another room with the same seed.
void recogniseRoom() {
    const std::optional<u64> room = ApSession_GetRoomFeedToken();
    if (!room || room == s_room) return;
    if (std::exchange(s_room, room)) Features_OnOtherRoom();
}

void countForLogic(const ReceivedItem& item) {
    constexpr i64 FromStart = -2;
    if ((item.flags & ItemFlag::Progression) && item.location != FromStart) ++counted().ofLogic[item.item];
}

void take(const ReceivedItem& item, const GameState& game) {
    if (item.index == 0) {  // the room sends its list of items from the beginning
        s_received.anew = Tally{};
        s_effects.clear();
    }
    countForLogic(item);
    ItemLog_Write(item.item, count(item.item), game);
    s_effects.push_back(item);
    if (!s_received.isComplete) s_received.lastOfSync = item.index;
}

void showAndApply(const ReceivedItem& item) {
    const bool isOld = EffectMarker_IsFirst() && item.index <= s_received.lastOfSync;  // items from before the slot was first joined are no news
    if (item.item != Items::id(Items::Silent) && !isOld) ApFeed_PushReceivedItem(item.item, item.player, item.flags);
    Features_OnItemEffect(item);
}

void applyEffects() {
    if (s_effects.empty() || s_received.anew || !EffectMarker_IsKnown()) return;
    int applied = 0;
    for (int seen = 0; seen < MostSeenInFrame && applied < MostInFrame && !s_effects.empty(); ++seen, s_effects.pop_front())
        if (EffectMarker_Pass(s_effects.front())) {
            showAndApply(s_effects.front());
            ++applied;
        }
    ApSession_KeepEffects();
    if (s_effects.empty()) EffectMarker_Keep();
}

// The room sends the effect marker after the items, so a known marker means a complete count.
void finishCount(bool hasItems) {
    const bool isKnown = EffectMarker_IsKnown();
    if (s_received.anew && (hasItems || isKnown)) {
        s_received.held = std::move(*s_received.anew);
        s_received.anew.reset();
        ++s_generation;
    }
    if (!isKnown || std::exchange(s_received.isComplete, true)) return;
    ++s_generation;
}

void receive(GameState& game) {
    {
        const ApPerfStage stage(ApStage::Poll);
        ApSession_Poll();
    }
    if (Race_IsOutsideSeed(game)) return;  // items that arrive meanwhile wait in the session
    if (ApSession_TakeRoomLeft()) leaveRoom();
    if (!ApSession_IsSlotConnected()) return;
    if (ApSession_TakeDoorBarrier()) startAnew();  // true once after each new connection
    recogniseRoom();
    ApFeed_RestoreForRoom();

    const ApPerfStage stage(ApStage::Item);
    EffectMarker_Update();
    const auto items = ApSession_TakeReceivedItems(MostInFrame);
    for (const ReceivedItem& item : items) take(item, game);
    if (!items.empty()) {
        ++s_generation;
        FrameWatchdog_NoteItems(i32(items.size()), items.back().item, ApSession_GetCheckedLocationCount());
    }
    if (i32(items.size()) < MostInFrame) finishCount(!items.empty());
    applyEffects();
}
}  // namespace

extern const ApFeature ApReceivedItems{.frames = FrameKind::Everything, .frame = receive};

i32 ApItems_Count(i64 item) {
    const i64 offset = item - Items::Base;
    if (offset >= 0 && offset < Items::TallyCount) return at(int(offset));
    const auto found = s_received.held.others.find(item);
    return found == s_received.held.others.end() ? 0 : found->second;
}
i32 ApItems_CountForLogic(i64 item) {
    const auto found = s_received.held.ofLogic.find(item);
    return found == s_received.held.ofLogic.end() ? 0 : found->second;
}
std::array<i32, ItemColours> ApItems_Tokens() { return colours(Items::RedToken); }
std::array<i32, ItemColours> ApItems_Gems() { return colours(Items::RedGem); }
i32 ApItems_CountRelics(i32 tier) {
    if (tier >= 0) return at(Items::SapphireRelic + tier);
    return at(Items::SapphireRelic) + at(Items::GoldRelic) + at(Items::PlatinumRelic);
}
i32 ApItems_CountKeys() { return at(Items::Key); }
i32 ApItems_KeysHeld() { return ContentPlan_IsBound() ? ApItems_CountKeys() : Game().completion.keys; }
i32 ApItems_CountTrophies() { return at(Items::Trophy); }

bool ApItems_HasFinalRelics(i32 sapphiresWon) {
    // zyroxFinalUnlock 0 to 2: relics of this tier; 3: of any one tier; 4: of all tiers together
    constexpr i32 UsualRelics = 18, AnyTier = 3;
    if (!ContentPlan_IsBound()) return sapphiresWon >= UsualRelics;
    const PlanBosses& bosses = ContentPlan_Get().bosses;
    if (bosses.zyroxFinalUnlock < AnyTier) return ApItems_CountRelics(bosses.zyroxFinalUnlock) >= bosses.zyroxFinalCount;
    if (bosses.zyroxFinalUnlock > AnyTier) return ApItems_CountRelics(-1) >= bosses.zyroxFinalCount;
    for (i32 tier = 0; tier < AnyTier; ++tier)
        if (ApItems_CountRelics(tier) >= bosses.zyroxFinalCount) return true;
    return false;
}

bool ApItems_AreComplete() { return s_received.isComplete; }
u32 ApItems_GetGeneration() { return s_generation; }
