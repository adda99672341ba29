// Fruit in a seed: what the player's kart gets, and what goes to the bank.
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/death_state.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/race_rules.h"
#include "ap/runtime/received_items.h"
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
#include <utility>

using namespace ids;

namespace {
struct Race {
    bool isOn = false;        // true: this race was watched from its countdown on, so its fruit can be banked
    i32 held = 0, begun = 0;  // held: the kart's fruit in the last frame; begun: the fruit at the start, 0 without starting fruit
    i32 waiting = 0;          // fruit that was received during this race and isn't in the kart yet
    i32 given = 0;            // received fruit that was put into the kart, and must not be banked again
    bool hasStartFruit = false;
} s_race;
struct Received {
    std::optional<u64> room;  // `ApSession_GetRoomFeedToken` of the room that these values belong to
    i32 forKart = 0;          // received fruit that the kart gets in the next race
    i32 banked = 0;           // for the log: received fruit that only the bank gets, not the kart
} s_received;

void bank(i32 amount, const char* reason) {
    if (amount <= 0 || !ApQuenna_BankEnabled()) return;
    ApSession_BankQuenna(amount);
    ApLog_Print("[AP QUENNA BANK] +%d %s (lifetime %lld)\n", amount, reason, static_cast<long long>(ApSession_GetQuennaBanked()));
}

Driver* racingKart(const GameState& game) {
    constexpr u32 NoRace = GameMode::Hub | GameMode::MenuScene | GameMode::Cutscene | GameMode::LoadPending;
    const bool races = Race_AllowsChecks() && !(game.gameMode & NoRace) && game.overlayIndex == Overlay::Race && Globals().loadStep == LoadStep::None;
    return races ? game.drivers[0].get() : nullptr;
}

void holdForKart(i32 amount) {
    if (amount <= 0 || ApQuenna_BankEnabled()) return;  // in a seed with a bank, the fruit is already there
    const i32 taken = std::min(amount, JuicedFruit - s_received.forKart);
    s_received.forKart += taken;
    if (taken == amount)
        ApLog_Print("[AP QUENNA] held for the kart +%d (pending %d)\n", amount, s_received.forKart);
    else if (!taken)
        ApLog_Print("[AP QUENNA] discarded +%d (kart full at %d)\n", amount, JuicedFruit);
    else
        ApLog_Print("[AP QUENNA] held for the kart +%d, discarded +%d (kart full at %d)\n", taken, amount - taken, JuicedFruit);
}

// For a race that the player leaves before its end: banks the fruit that was collected there, but not fruit that the kart was given.
void leave() {
    const Race race = std::exchange(s_race, {});
    if (RaceEntry_IsOfOtherSeed()) return;
    bank(race.held - race.begun - race.given, "picked up before leaving the race");
    holdForKart(race.waiting);
}

void bringHome(const Driver& kart) {
    const i32 held = std::max<i32>(kart.fruitCount, s_race.held) - s_race.given;
    if (g_death.hasForcedLoss)
        bank(held - s_race.begun, "picked up before a DeathLink loss");
    else
        bank(held, "collected at the finish");
    holdForKart(std::exchange(s_race, {}).waiting);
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
    const i32 waiting = std::exchange(s_race.waiting, 0) + std::exchange(s_received.forKart, 0), before = kart.fruitCount;
    const i32 amount = std::min(waiting, JuicedFruit - before);
    if (amount <= 0) return;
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

void leaveUnseen(GameState&) {  // a restart can end the race before `step` notices the end
    if (s_race.isOn) leave();
}

void ApQuenna_Receive(i32 amount) {
    const Driver* const kart = racingKart(Game());
    if (s_race.isOn && kart && !Race_IsOverFor(*kart)) {
        s_race.waiting += amount;
        ApLog_Print("[AP QUENNA] held for this race +%d (pending %d)\n", amount, s_race.waiting);
    } else {
        s_received.banked += ApQuenna_BankEnabled() ? amount : 0;
        holdForKart(amount);
    }
}

void tellBanked() {  // the session has already banked the fruit
    const i32 amount = std::exchange(s_received.banked, 0);
    if (!amount) return;
    ApLog_Print("[AP QUENNA] received +%d banked at once\n", amount);
    ApLog_Print("[AP QUENNA BANK] +%d received AP fruit (lifetime %lld)\n", amount, static_cast<long long>(ApSession_GetQuennaBanked()));
}

void enterRoom() {
    const std::optional<u64> room = ApSession_GetRoomFeedToken();
    const bool isLineDown = !room && ContentPlan_IsBound();
    if (room == s_received.room || isLineDown) return;
    s_received = {.room = room, .forKart = room ? ApSession_GetKartFruit() : 0};
    s_race = {};  // the race began before the room was joined or left
}

void keepForKart() {
    if (s_received.room) ApSession_KeepKartFruit(s_received.forKart + (ApQuenna_BankEnabled() ? 0 : s_race.waiting));
}

void step(GameState& game) {
    enterRoom();
    watch(game);
    tellBanked();
    keepForKart();
}

void take(const ReceivedItem& item) {
    enterRoom();
    const i32 amount = Items::fruit(item.item);
    if (!amount) return;
    ApQuenna_Receive(amount);
    keepForKart();  // saved together with the item, so that a killed program can't lose the fruit alone
}

// After a restored state the player can collect the same fruit again, which must not be banked twice.
void leaveRestored(GameState&) { holdForKart(std::exchange(s_race, {}).waiting); }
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
