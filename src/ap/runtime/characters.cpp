/*
 * Decides which racer player one drives and changes it by writing the character id and loading the
 * hub again. The wanted racer comes from the room's storage if it is unlocked, otherwise from the
 * seed. A swap notes the kart's place, seats the racer and requests the load; when the level
 * starts, `putBack` returns the kart to that place. `s_swap` carries this state across the load,
 * together with a choice made offline and the racer to return to after a race that required
 * another.
 */
#include "ap/runtime/characters.h"

#include "ap/asks.h"
#include "ap/content/hub_travel.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/status_text.h"
#include "ap/session/ap_session.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/log.h"
#include "game/asks/kart_limits.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/hub_packs.h"
#include "game/world/kart/apply_stats.h"
#include "game/world/kart/kart_spawn.h"

#include <optional>
#include <utility>

using namespace ids;

namespace {
constexpr i32 LastStarter = i32(CharacterId::Mewla);

struct Place {  // where the kart stood before its hub was loaded again
    i32 level;
    LVec3 position;
    SVec3 rotation;
};
struct {
    std::optional<Place> place;
    i32 ownRacer = -1;  // racer to return to after a race that required another one; -1: none
    // While this is set, `restore` stands still, since the room's older racer would otherwise
    // replace the player's newer choice.
    i32 untold = -1;    // racer that was chosen offline and that the room must still store; -1: none
    u32 toldRevision = ~0u;
    i32 framesToDrive = 0;  // frames until `restore` may swap the racer again
} s_swap;

i32 driven() { return Globals().characterIds[0]; }
bool areItems() { return ContentPlan_IsSeedLoaded() && ContentPlan_Get().racers.present; }
bool isCharacter(i32 character) { return character >= 0 && character < CharacterCount; }

// Without a kart the live values are logged as -1. Comparing live with wanted values shows whether
// a swap really reached the kart.
void logStats(const char* tag, const Driver* kart, i32 character) {
    i32 live[KartSetupCount], want[KartSetupCount];
    for (i32 stat = 0; stat < KartSetupCount; ++stat) {
        live[stat] = kart ? Kart_ReadPhysStat(kart, stat) : -1;
        want[stat] = ApCap_WantedStat(stat, character);
    }
    ApLog_Print("[AP CHARSWAP] %s char=%d prog=%d edit=%d live A=%d S=%d AS=%d T=%d want A=%d S=%d AS=%d T=%d\n", tag, character,
                ContentPlan_Get().capability.statsMode, i32(ApStats_EditMode()), live[0], live[1], live[2], live[3], want[0], want[1], want[2], want[3]);
}

// `restore` can get here frame after frame, so the line is logged once per revision of the stored
// racer.
void tellWaiting(i32 stored) {
    const u32 revision = ApSession_GetStoredCharacterRevision();
    if (std::exchange(s_swap.toldRevision, revision) == revision) return;
    ApLog_Print("[AP CHARSWAP] stored racer %d is not unlocked (yet); seating the starting racer %d and restoring it if its unlock arrives\n", stored,
                ContentPlan_Get().racers.startingRacer);
}

// An empty stored value never equals a character, so it yields the second text.
const char* reasonFor(i32 character) { return ApSession_GetStoredCharacter() == character ? "restored from AP data storage" : "seed starting racer"; }

// Seats the racer that the room has stored, or else the seed's starting racer. Waits half a minute before doing so again, because this loads the hub again.
void restore(GameState& game) {
    constexpr i32 HalfMinute = 900;  // frames of 1/30 s
    if (s_swap.framesToDrive > 0) return void(--s_swap.framesToDrive);
    // A pending `place` means that a swap is still loading; starting another would overwrite the
    // noted place.
    if (!areItems() || !ApItems_AreComplete() || s_swap.place || s_swap.untold >= 0) return;
    const std::optional<i32> stored = ApSession_GetStoredCharacter();
    if (stored && !ApCharacter_IsAvailable(*stored)) tellWaiting(*stored);
    const i32 wanted = ApCharacter_ChooseStart();
    if (wanted < 0 || wanted == driven() || !HubTravel_Frame(game).ready || !Hub_CanSwapCharacter(game)) return;
    // The wait starts only after a successful swap. A deferred one returns false and is tried
    // again on the next frame.
    if (ApCharSwap_Swap(wanted, reasonFor(wanted))) s_swap.framesToDrive = frames(HalfMinute);
}

// after a new connection, stores in the room the racer that was chosen without a connection; if the player has left the room, forgets that choice
void tellChoice() {
    // `exchange` clears the choice whether or not it can be sent, which is how leaving the room
    // forgets it.
    if (const i32 chosen = std::exchange(s_swap.untold, -1); chosen >= 0 && ApSession_IsSlotConnected()) character_set(chosen);
}

void putBack(GameState& game) {
    // Taken out of `s_swap` first, so that a place is used once at most and `restore` is free
    // again even if there is no kart.
    const std::optional<Place> place = std::exchange(s_swap.place, {});
    Driver* const kart = game.drivers[0];
    if (!place || !kart) return;
    // If another level was loaded in the meantime, the coordinates don't belong to it and the kart
    // stays where it spawned.
    const bool isThere = place->level == game.levelId;
    if (isThere) Kart_PutBack(*kart, place->position, place->rotation);
    ApLog_Print("[AP CHARSWAP] complete lvl=%d char=%d restoredPos=%d\n", game.levelId, driven(), isThere);
    logStats("after", kart, driven());
}

void tellUnlock(const ReceivedItem& item) {
    for (i32 slot = 0; slot < CharacterCount; ++slot) {
        const CharacterId character = toCharacter(RosterSlot(slot));
        if (item.item == Items::racer(RosterSlot(slot)))
            ApLog_Print("[AP CHARACTER] unlocked %s (roster slot %d -> character %d)\n", info(character).name.data(), slot, i32(character));
    }
}

void writeStatus(StatusText& text) {
    text.open("picker");
    text.number("open", RacerPicker_IsOpen());
    text.number("pending_swap", s_swap.place.has_value());
    // The level of the noted place, not its coordinates; -1 if no swap is pending.
    text.number("restore_pos", s_swap.place ? s_swap.place->level : -1);
    text.close();
}
}  // namespace

extern const ApFeature ApCharacters{
    .frames = FrameKind::Adventure, .frame = restore, .raceStart = putBack, .status = writeStatus, .itemsForgotten = tellChoice, .itemEffect = tellUnlock};

// With racers as items, the starting racer needs no item and the others need at least one.
// Otherwise characters up to `LastStarter` count, plus the one being driven, whichever it is.
bool ApCharacter_IsAvailable(i32 character) {
    if (!isCharacter(character)) return false;
    if (!areItems()) return character <= LastStarter || character == driven();
    return character == ContentPlan_Get().racers.startingRacer || ApItems_Count(Items::racer(toSlot(CharacterId(character)))) > 0;
}

// -1 means that the seed doesn't decide; `ApCharSwap_SeatRacer` and `restore` both ignore it.
i32 ApCharacter_ChooseStart() {
    if (!areItems()) return -1;
    const std::optional<i32> stored = ApSession_GetStoredCharacter();
    return stored && ApCharacter_IsAvailable(*stored) ? *stored : ContentPlan_Get().racers.startingRacer;
}

void ApCharSwap_SeatStart() {
    const i32 wanted = ApCharacter_ChooseStart();
    ApCharSwap_SeatRacer(wanted, reasonFor(wanted));
}

// Writes both the running id and the adventure's saved one so that they agree. It loads nothing: a
// kart already on the track isn't rebuilt by this.
void ApCharSwap_SeatRacer(i32 character, const char* reason) {
    if (!isCharacter(character) || character == driven()) return;
    ApLog_Print("[AP CHARSWAP] seating racer %d -> %d (%s)\n", driven(), character, reason);
    Globals().characterIds[0] = Progress_Adventure().character = i16(character);
}

bool ApCharSwap_Swap(i32 character, const char* reason) {
    const GameState& game = Game();
    if (!Hub_CanSwapCharacter(game)) {
        ApLog_WriteLine("[AP CHARSWAP] deferred: hub transition or background load owns hub\n");
        return false;
    }
    const Driver& kart = *game.drivers[0];
    // Noted before the load is requested, while the old kart still has its position. The "before"
    // stats are likewise logged ahead of the seating, because that changes `driven()`.
    s_swap.place = {game.levelId, kart.position, kart.rotation};
    ApLog_Print("[AP CHARSWAP] request lvl=%d %d -> %d pos=%d,%d,%d\n", game.levelId, driven(), character, kart.position.x, kart.position.y, kart.position.z);
    logStats("before", &kart, driven());
    ApCharSwap_SeatRacer(character, reason);
    ApLevel_RequestLoad(game.levelId);
    return true;
}

void ApCharacter_GaragePick(i32 character) {
    if (!ContentPlan_IsSeedLoaded() || !isCharacter(character)) return;
    ApLog_Print("[AP CHARSWAP] garage pick %d stored\n", character);
    ApCharacter_Remember(character);
}

// Online the choice goes out at once. Offline it is also kept in `untold`, and `tellChoice` sends
// it after the next connection.
void ApCharacter_Remember(i32 character) {
    s_swap.untold = ApSession_IsSlotConnected() ? -1 : character;
    character_set(character);
}

// A null pad means a return to the hub, which gives the player's own racer back. A pad's required
// racer is seated only if it is unlocked.
void ApCharacter_OnRaceEntered(const PlanPad* pad) {
    const i32 wanted = pad ? pad->racerLock : -1;
    if (!pad && s_swap.ownRacer >= 0) ApCharSwap_SeatRacer(std::exchange(s_swap.ownRacer, -1), "racer lock release (hub return)");
    if (wanted < 0 || wanted == driven() || !ApCharacter_IsAvailable(wanted)) return;
    // Kept from the first required racer on: driving 2, then locked to 5 and next to 7, still
    // returns to 2.
    if (s_swap.ownRacer < 0) s_swap.ownRacer = driven();
    ApCharSwap_SeatRacer(wanted, "racer lock enforcement (warp commit)");
}
