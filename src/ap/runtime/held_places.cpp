/*
 * Follows the player's place in adventure races and reports podium checks, both for a place held
 * for half a second and for the place at the finish. `watch` passes the place of each racing frame
 * to `HeldPlaces::step`. The state in `s_held` starts afresh during the countdown and otherwise
 * lasts beyond the race.
 */
#include "ap/runtime/held_places.h"

#include "ap/runtime/checks.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_podium.h"
#include "ap/runtime/race_rules.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"

using namespace ids;

static HeldPlaces s_held;

static bool isRacing(const GameState& game, const Driver& player) {
    constexpr u32 Stands = GameMode::AnyPause | GameMode::StartIntro | GameMode::RaceOver | GameMode::NoHudMask;
    return !(game.gameMode & Stands) && Globals().loadStep == LoadStep::None && !(player.kartFlags & KartFlag::Finished);
}

static void watch(GameState& game) {
    const Driver* const player = game.drivers[0];
    if (!player || !(game.gameMode & GameMode::Adventure) || !isRacing(game, *player)) {
        // Only `live` is cleared, so a pause doesn't lose the time for which a place has been
        // held.
        s_held.live = -1;
        return;
    }
    if (game.startCountdown > 0) {
        s_held = {};
        s_held.countdownSeen = true;
        return;
    }
    constexpr i32 TicksOfSecond = 960, UsualTicks = 32;
    // 32 ticks are 32 * 1000 / 960 = 33 ms, so a place counts 16 frames after it was first seen
    // (16 * 33 = 528).
    if (!s_held.step(player->rank + 1, (game.frameTicks ? game.frameTicks : UsualTicks) * 1000 / TicksOfSecond)) return;
    const RacePodium podium = RacePodium_Current();
    ApCheck_ReportPodiumHeld(podium.track, podium.ids, s_held.best);
}

static void finish(const FinishedRace& race) {
    const RacePodium podium = RacePodium_Current();
    ApCheck_ReportPodiumFinish(podium.track, podium.ids, race.place);
}

static void begin(GameState&) { ApCheck_ForgetRecentChecks(); }

extern const ApFeature ApHeldPlaces{.frame = watch, .raceStart = begin, .raceEnd = finish};

bool HeldPlaces::step(i32 place, i32 elapsedMs) {
    live = place;
    heldMs = place == candidate ? heldMs + elapsedMs : 0;
    candidate = place;
    // A smaller number is better: after a held 2nd place, holding the 3rd reports nothing.
    if (heldMs < HoldMs || candidate >= best) return false;
    best = candidate;
    return true;
}

const HeldPlaces& HeldPlaces_Get() { return s_held; }
