#include "ap/runtime/race_grants.h"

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
#include "core/ids/sound.h"
#include "core/log.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/weapon_roulette.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
i32 countOf(int item) { return ApItems_Count(Items::id(item)); }

// The player's kart while it drives in a race of the adventure; otherwise null, for example while the kart spins.
Driver* racer(const GameState& game) {
    constexpr u32 NotRacing = GameMode::NoPauseMask | GameMode::AnyPause | GameMode::Hub | GameMode::StartIntro;
    Driver* const kart = game.drivers[0];
    const bool isRacing = kart && Globals().loadStep == LoadStep::None && game.startCountdown <= 0 && Race_AllowsChecks() && !(game.gameMode & NotRacing);
    const bool isFree = isRacing && (kart->kartState == KartState::Driving || kart->kartState == KartState::Drifting);
    return isFree ? kart : nullptr;
}

bool s_hasTurbo;  // true: the player can still be given this race's Turbo

bool isTurboFree() {  // if weapons are items, the player must have received the Turbo
    return !ApSession_IsSlotLocation(Loc::itemsanity(1, false)) || ApItems_Count(Items::weapon(Weapon::Turbo)) > 0;
}

void giveTurbo(Driver& kart) {
    const i32 copies = countOf(Items::TurboGrant);
    if (!s_hasTurbo || !copies || kart.weaponKind != Weapon::None || kart.pendingHitKind || !isTurboFree()) return;
    s_hasTurbo = false;
    Roulette_Give(kart, Weapon::Turbo, Kart_IsJuiced(kart) ? Sound::Notice : Sound::TurboGrant);
    ApLog_Print("[AP TURBO] race Turbo delivered to the weapon slot (copies %d)\n", copies);
}

// The room counts the used Reserve items, so that a restart or another computer doesn't bring them back.
i64 s_spent = -1;  // number of used Reserve items; -1: the room hasn't reported the number yet
i64 s_told = -1;   // value of `s_spent` that was last sent to the room; -1: none during this connection

void fillReserves(Driver& kart) {
    constexpr i32 Gift = 8192, Most = 0x7FFF;
    const bool hasSpace = kart.reserves > 0 && kart.reserves <= Most - Gift;  // the item waits until the kart has a boost, and space for the whole gift
    if (!hasSpace || s_spent < 0 || countOf(Items::Reserve) <= s_spent) return;
    kart.reserves = i16(kart.reserves + Gift);
    ++s_spent;
}

// The higher number of used Reserve items counts, because items may have been used without a connection.
void agreeOnSpent() {
    const FxStoreEntry stored = ApSession_GetFxStoreEntry(FxStore::ReserveSpent);
    if (stored.state == FxState::Unknown) return;
    const i64 known = stored.value;
    s_spent = std::max(s_spent, known);
    if (s_spent > known && std::exchange(s_told, s_spent) != s_spent) fx_store_set(FxStore::ReserveSpent, s_spent, "max");
}

void give(GameState& game) {
    if (Driver* const kart = racer(game)) {
        giveTurbo(*kart);
        fillReserves(*kart);
    }
    agreeOnSpent();
}

void beginRace(GameState&) { s_hasTurbo = true; }
void beginRestored(GameState& game) { s_hasTurbo = game.startCountdown > 0; }  // after the countdown the Turbo may have been given already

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

extern const ApFeature ApRaceGrants{.frames = FrameKind::Adventure,
                                    .frame = give,
                                    .raceStart = beginRace,
                                    .stateRestored = beginRestored,
                                    .itemsForgotten = [] { s_told = -1; },
                                    .otherRoom = [] { s_spent = -1; },
                                    .itemEffect = tell};

bool ApSpoiler_PadPreviewsShown() { return isShown(Items::WarpPadPreview); }
bool ApSpoiler_BoxColoursShown() { return isShown(Items::ApBoxColours); }
