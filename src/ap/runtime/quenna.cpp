// Fruit in a seed: what a kart can't hold, what it brings home and what other players send go to a bank that all clients of the slot share.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_progress.h"
#include "ap/runtime/death_state.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/race_rules.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/room_files.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "game/asks/fruit_bank.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/race/cheats.h"

#include <algorithm>
#include <optional>
#include <random>
#include <utility>
#include <vector>

using namespace ids;

namespace {
struct Race {
    bool isOn = false;        // it was seen from its countdown on
    i32 held = 0, begun = 0;  // fruit of the kart, and what it was given at the start
    i32 waiting = 0;          // has arrived meanwhile
    i32 given = 0;            // of that, in the kart by now
    bool hasStartFruit = false;
} s_race;
constexpr i64 MostPlayers = 1 << 16;
struct Claimed {
    i64 item, amount, number;
};
struct Received {
    std::optional<u64> room;            // by its feed token
    i32 forKart = 0;                    // outside of a race, where there is no bank
    std::vector<Claimed> claimed = {};  // the room has not told yet which client of the slot may have them: all of them fill one purse
    i32 kept = 0;                       // on the disk, beside them
    bool hasNewClaims = false;          // or fewer
};
Received s_received;

void bank(i32 amount, const char* reason) {
    if (amount <= 0 || !ApQuenna_BankEnabled()) return;
    ApSession_BankQuenna(amount);
    ApLog_Print("[AP QUENNA BANK] +%d %s (lifetime %lld)\n", amount, reason, static_cast<long long>(ApSession_GetQuennaBanked()));
}

// ---- the race

Driver* racingKart(const GameState& game) {
    constexpr u32 NoRace = GameMode::Hub | GameMode::MenuScene | GameMode::Cutscene | GameMode::LoadPending;
    const bool races = Race_AllowsChecks() && !(game.gameMode & NoRace) && game.overlayIndex == Overlay::Race && Globals().loadStep == LoadStep::None;
    return races ? game.drivers[0].get() : nullptr;
}

// What the kart was given before the start is no profit.
void leave() {
    const Race race = std::exchange(s_race, {});
    if (RaceEntry_IsOfOtherSeed()) return;
    bank(race.held - race.begun, "picked up before leaving the race");
    bank(race.waiting, "AP fruit received in the left race");
}

void bringHome(const Driver& kart) {
    const i32 held = std::max<i32>(kart.fruitCount, s_race.held);
    if (g_death.hasForcedLoss)
        bank(held - s_race.begun, "picked up before a DeathLink loss");
    else
        bank(held, "collected at the finish");
    bank(s_race.waiting, "AP fruit received in the left race");
    s_race = {};
}

void giveStartFruit(Driver& kart) {
    if (std::exchange(s_race.hasStartFruit, true)) return;
    const i32 amount = std::min(ApItems_Count(Items::id(Items::StartQuenna)), JuicedFruit - kart.fruitCount);
    if (amount <= 0) return;
    Kart_AddFruit(kart, amount);
    s_race.begun = kart.fruitCount;
    ApLog_Print("[AP QUENNA] applied %d starting fruit (now %d)\n", amount, kart.fruitCount);
}

void giveReceived(Driver& kart) {
    const i32 amount = std::exchange(s_race.waiting, 0) + std::exchange(s_received.forKart, 0);
    if (!amount) return;
    const i32 before = kart.fruitCount;
    Kart_AddFruit(kart, amount);
    s_race.given += kart.fruitCount - before;
    ApLog_Print("[AP QUENNA] granted +%d in-race (now %d)\n", amount, kart.fruitCount);
}

void watch(GameState& game) {
    constexpr u32 Stands = GameMode::AnyPause | GameMode::StartIntro | GameMode::RaceOver;
    Driver* const kart = racingKart(game);
    if (!kart) return s_race.isOn ? leave() : void();
    if (game.startCountdown > 0 && !Race_IsOverFor(*kart)) s_race.isOn = true;
    if (!s_race.isOn) return;
    if (Race_IsOverFor(*kart)) return bringHome(*kart);
    if (game.startCountdown <= 0 && !(game.gameMode & Stands)) {
        giveStartFruit(*kart);
        giveReceived(*kart);
    }
    s_race.held = kart->fruitCount;
}

void leaveUnseen(GameState&) {  // no frame has told that the race was left: the program ends
    if (s_race.isOn) leave();
}

// ---- fruit as items

void holdForKart(i32 amount) {
    const i32 taken = std::min(amount, JuicedFruit - s_received.forKart);
    s_received.forKart += taken;
    if (taken == amount)
        ApLog_Print("[AP QUENNA] held for the kart +%d (pending %d)\n", amount, s_received.forKart);
    else if (!taken)
        ApLog_Print("[AP QUENNA] discarded +%d (kart full at %d)\n", amount, JuicedFruit);
    else
        ApLog_Print("[AP QUENNA] held for the kart +%d, discarded +%d (kart full at %d)\n", taken, amount - taken, JuicedFruit);
}

void ApQuenna_Receive(i32 amount) {
    const Driver* const kart = racingKart(Game());
    if (amount <= 0) return;
    if (s_race.isOn && kart && !Race_IsOverFor(*kart)) {
        s_race.waiting += amount;
        ApLog_Print("[AP QUENNA] held for this race +%d (pending %d)\n", amount, s_race.waiting);
    } else if (ApQuenna_BankEnabled()) {
        ApLog_Print("[AP QUENNA] received +%d banked at once\n", amount);
        bank(amount, "received AP fruit");
    } else {
        holdForKart(amount);
    }
}

// What was received and is in no kart and no bank yet lies on the disk, or it would be gone with the program.
void enterRoom() {
    const std::optional<u64> room = ApSession_GetRoomFeedToken();
    const bool isLineDown = !room && ContentPlan_IsBound();
    if (room == s_received.room || isLineDown) return;
    s_received = {.room = room};
    s_race = {};  // what was received in it lies there, too, and another room has no part in the rest
    if (!room) return;
    const std::vector<i64> kept = RoomFruit_Load(*room);  // an amount, then the claims
    for (std::size_t i = 1; i + 2 < kept.size(); i += 3) s_received.claimed.push_back({kept[i], kept[i + 1], kept[i + 2]});
    if (kept.empty()) return;
    s_received.kept = i32(std::clamp<i64>(kept[0], 0, INT32_MAX));
    ApQuenna_Receive(s_received.kept);
}

void keep() {
    const i32 amount = s_received.forKart + s_race.waiting;
    const bool isSame = std::exchange(s_received.kept, amount) == amount, areClaimsSame = !std::exchange(s_received.hasNewClaims, false);
    if ((isSame && areClaimsSame) || !s_received.room) return;
    std::vector<i64> numbers;
    if (amount || !s_received.claimed.empty()) numbers = {amount};
    for (const Claimed& one : s_received.claimed) numbers.insert(numbers.end(), {one.item, one.amount, one.number});
    RoomFruit_Save(*s_received.room, numbers);
}

void takeClaimed() {
    const auto isAnswered = [](const Claimed& one) {
        const ItemClaim answer = ApSession_ClaimItem(one.item, one.number);
        if (answer == ItemClaim::Ours) ApQuenna_Receive(i32(one.amount));
        if (answer == ItemClaim::Others) ApLog_Print("[AP QUENNA] +%d goes to another client of this slot\n", i32(one.amount));
        return answer != ItemClaim::Waiting;
    };
    s_received.hasNewClaims |= std::erase_if(s_received.claimed, isAnswered) > 0;
}

void step(GameState& game) {
    enterRoom();
    takeClaimed();
    watch(game);
    keep();
}

// While the item waited here, for the end of an arcade race perhaps.
bool hasOtherClientBanked(const ReceivedItem& item) {
    const FxStoreEntry done = ApSession_GetFxStoreEntry(FxStore::ItemIndex);
    return ApQuenna_BankEnabled() && done.state == FxState::Known && item.index <= done.value;
}

// A check gives its item once, whichever number that has after an older save.
i64 nameOf(const ReceivedItem& item) { return item.location > 0 ? item.location * MostPlayers + item.player : -item.index; }

void take(const ReceivedItem& item) {
    constexpr i32 Small = 3, Large = 10;
    if (ApItem_IdKind(item.item) != ItemIdKind::Quenna || hasOtherClientBanked(item)) return;
    const i32 amount = item.item == Items::id(Items::Quenna3) ? Small : item.item == Items::id(Items::Quenna10) ? Large : 1;
    enterRoom();
    if (!ApQuenna_BankEnabled()) return ApQuenna_Receive(amount);
    s_received.claimed.push_back({nameOf(item), amount, i64(std::random_device()())});
    s_received.hasNewClaims = true;
}

// Fruit that is picked up again after a restored state must not reach the bank again. So it sees nothing of a race that goes on in the middle.
void leaveRestored(GameState&) {
    const Race race = std::exchange(s_race, {});
    ApQuenna_Receive(race.waiting + (ApQuenna_BankEnabled() ? race.given : 0));  // without a bank it was a gift to that kart
}
}  // namespace

extern const ApFeature ApQuenna{.frame = step, .raceLeft = leaveUnseen, .stateRestored = leaveRestored, .itemEffect = take};

bool ApQuenna_BankEnabled() {
    const ContentPlan& plan = ContentPlan_Get();
    return ContentPlan_IsBound() && (plan.shop.slots > 0 || plan.goal.quennaCount > 0) && !Cheats_IsOn(GameMode2::CheatMaxQuenna);
}

bool ApQuenna_BankAppliesToDriver(const Driver& kart) {
    return s_race.isOn && !kart.driverId && !(kart.kartFlags & KartFlag::ComputerDriven) && ApQuenna_BankEnabled();
}

void ApQuenna_SetKartFruit(Driver& kart, i32 change) {
    const i32 wanted = std::max(kart.fruitCount + change, 0);
    kart.fruitCount = u8(std::min(wanted, JuicedFruit));
    bank(wanted - JuicedFruit, "overflow above ten");
}
