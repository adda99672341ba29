#include "ap/runtime/race_grants.h"

#include "ap/contract/admission.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_rules.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/location.h"
#include "core/log.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/weapon_roulette.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
i32 countOf(int item) { return ApItems_Count(Items::id(item)); }

// Null unless player one's kart drives in a race that counts.
Driver* racer(const GameState& game) {
    constexpr u32 NotRacing = GameMode::NoPauseMask | GameMode::AnyPause | GameMode::Hub | GameMode::StartIntro;
    Driver* const kart = game.drivers[0];
    const bool isRacing = kart && Globals().loadStep == LoadStep::None && game.startCountdown <= 0 && Race_AllowsChecks() && !(game.gameMode & NotRacing);
    const bool isFree = isRacing && (kart->kartState == KartState::Driving || kart->kartState == KartState::Drifting);
    return isFree ? kart : nullptr;
}

// ---- a Turbo in each race
bool s_hasTurbo;  // of this race, not yet given

bool isTurboFree() {  // where weapons have to be found, the Turbo has to be found first
    return !ApSession_IsSlotLocation(Loc::itemsanity(1, false)) || ApItems_Count(Items::weapon(Weapon::Turbo)) > 0;
}

void giveTurbo(Driver& kart) {
    const i32 copies = countOf(Items::TurboGrant);
    if (!s_hasTurbo || !copies || kart.weaponKind != Weapon::None || kart.pendingHitKind || !isTurboFree()) return;
    s_hasTurbo = false;
    Roulette_Give(kart, Weapon::Turbo);
    ApLog_Print("[AP TURBO] race Turbo delivered to the weapon slot (copies %d)\n", copies);
}

// ---- reserves: each item is spent once, whatever program and computer it was received on
i64 s_spent = -1;  // -1: the room has not told yet

bool knowsSpent(FxState& state) {
    const FxStoreEntry stored = ApSession_GetFxStoreEntry(FxStore::ReserveSpent);
    state = stored.state;
    if (stored.state == FxState::Unknown) return false;
    s_spent = std::max<i64>({s_spent, stored.state == FxState::Known ? stored.value : 0, 0});
    return true;
}

void fillReserves(Driver& kart) {
    constexpr i32 Gift = 8192, Most = 0x7FFF;
    FxState state;
    const bool hasRoom = kart.reserves > 0 && kart.reserves <= Most - Gift;  // the next one waits for it
    if (!hasRoom || !countOf(Items::Reserve) || !knowsSpent(state) || countOf(Items::Reserve) <= s_spent) return;
    kart.reserves = i16(kart.reserves + Gift);
    fx_store_set(FxStore::ReserveSpent, ++s_spent, state == FxState::Known ? "max" : "replace");
}

void give(GameState& game) {
    Driver* const kart = racer(game);
    if (!kart) return;
    giveTurbo(*kart);
    fillReserves(*kart);
}

void beginRace(GameState&) { s_hasTurbo = true; }
void beginRestored(GameState& game) { s_hasTurbo = game.startCountdown > 0; }  // else it was given, or would be given twice
void forgetSpent() {                                                           // what was spent without a line the same room learns with the next one
    static u64 s_room;
    if (const u64 room = ContentPlan_GetBindingGeneration(); std::exchange(s_room, room) != room) s_spent = -1;
}

// ---- what is hidden without its item
void tell(const ReceivedItem& item) {
    if (item.item == Items::id(Items::TurboGrant))
        ApLog_Print("[AP TURBO] Turbo Grant received (copies %d): a Turbo every race\n", countOf(Items::TurboGrant));
    else if (item.item == Items::id(Items::WarpPadPreview) && countOf(Items::WarpPadPreview) <= 1)
        ApLog_WriteLine("[AP SPOILER] Warp Pad Preview received: pad reward previews shown\n");
    else if (item.item == Items::id(Items::ApBoxColours) && countOf(Items::ApBoxColours) <= 1)
        ApLog_WriteLine("[AP SPOILER] AP Box Colours received: AP item box colours unlocked\n");
}

bool isShown(int item) { return !ContentPlan_IsSeedLoaded() || !ContentPlan_Options().spoilerItems || countOf(item) > 0; }
}  // namespace

extern const ApFeature ApRaceGrants{.frame = give, .raceStart = beginRace, .stateRestored = beginRestored, .newConnection = forgetSpent, .itemEffect = tell};

bool ApSpoiler_PadPreviewsShown() { return isShown(Items::WarpPadPreview); }
bool ApSpoiler_BoxColoursShown() { return isShown(Items::ApBoxColours); }
