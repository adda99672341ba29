/*
 * Filters the local player's hits and losses and sends those that count to the room as deaths.
 * ApDeath_Mode works out the rules afresh on each call from the settings and the seed's options.
 * Hits and losses test their own cause bit, then go through ApDeath_Send, where the cooldown and
 * the seed's amnesty can still hold them back. The shared g_death carries the counters, and flags
 * that keep a received death from being sent back. The feature hooks count the cooldown down, keep
 * the declared tag in step with the rules and clear the forced-loss flag at a new attempt.
 */
#include "ap/runtime/death_state.h"

#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/features.h"
#include "ap/runtime/race_stakes.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/asks/checks.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/world/weapons/hits.h"

#include <algorithm>
#include <utility>

using namespace ids;

DeathState g_death;

namespace {
constexpr i32 SendPause = 60;  // frames of 1/30 s after a sent death in which no other is sent

// The table is indexed by DeathMode. Mode 2 gives Fall | Hit = 3 and mode 3 gives Fall | Loss = 5;
// a number beyond the table, such as 9, is clamped to the last entry.
u32 sendsOf(i32 mode) {
    constexpr u32 Sends[] = {0, DeathCause::Fall, DeathCause::Fall | DeathCause::Hit, DeathCause::Fall | DeathCause::Loss, DeathCause::Fall};
    return Sends[std::clamp(mode, 0, i32(std::size(Sends)) - 1)];
}

u32 withChoice(u32 sends, u32 cause, i32 choice) {  // choice: 0 removes the cause, 1 adds it, -1 leaves `sends` as it is
    return choice == 1 ? sends | cause : choice == 0 ? sends & ~cause : sends;
}

struct HitText {
    i32 kind, reason;  // reason -1: any reason
    const char* text;
};
// The first match wins, so the BlownUp entry for any reason must stay behind those for bombs and
// missiles, or it would hide them.
constexpr HitText HitTexts[] = {{HitKind::BlownUp, HitReason::Bomb, "was blown up by a bomb"},
                                {HitKind::BlownUp, HitReason::Missile, "was hit by a missile"},
                                {HitKind::BlownUp, -1, "was blown up"},
                                {HitKind::Squished, -1, "got squished"},
                                {HitKind::Torched, -1, "got torched"}};

const char* hitText(i32 kind, i32 reason) {
    const auto* const found = std::ranges::find_if(HitTexts, [&](const HitText& t) { return t.kind == kind && (t.reason == reason || t.reason < 0); });
    return found == std::end(HitTexts) ? "got spun out" : found->text;
}

// An obstacle can hit a kart in every frame of a touch, which counts as one death.
bool isSameTouch(i32 kind, i32 reason) {
    constexpr i32 Gap = 3;  // frames of 1/30 s; a spinning kart can lose touch for a moment
    if (reason != HitReason::Other) return false;
    const i32 now = Game().frameCount;
    // The frame is stored even when the hit is a repeat, so a long touch keeps extending itself.
    // If frames(Gap) is 3, hits at frames 100, 103 and 106 are one touch. A frame counter that has
    // gone back makes the hit a new one.
    const std::optional<i32> last = std::exchange(g_death.touched[std::size_t(kind)], now);
    return last && now >= *last && now - *last <= frames(Gap);
}

bool hasLostRace(const GameState& game) {  // relic races can't be lost; a cup is lost as a whole
    const Driver* const player = game.drivers[0];
    if (!player || (game.gameMode & (GameMode::Relic | GameMode::Cup))) return false;
    // A crystal race is lost with fewer crystals than it demands; in other races each rank but 0
    // is a loss.
    return game.gameMode & GameMode::Crystal ? player->crystals < game.race.crystalCount : player->rank != 0;
}

// A lost gem cup counts without a further test. Restarting or quitting counts only while a race is
// running or paused.
bool counts(const GameState& game, DeathLoss loss) {
    if (loss == DeathLoss::Race) return hasLostRace(game);
    return loss == DeathLoss::GemCup || Death_RaceState(game) != RaceState::NotRacing;
}

void onRaceEnd(const FinishedRace&) { ApDeath_OnLoss(Game(), DeathLoss::Race); }

// Acts only when the wanted state differs from the declared one, so it can run in each frame
// without repeating the call to the library.
void syncTag() {
    const bool wanted = ApDeath_Mode().areOn();
    if (!ApSession_IsSlotConnected() || wanted == g_death.isTagDeclared) return;
    if (wanted)
        deathlink_enable();
    else
        deathlink_disable();
    ApLog_WriteLine(wanted ? "[AP DEATH] DeathLink ON (tag declared)\n" : "[AP DEATH] DeathLink OFF (tag withdrawn)\n");
    g_death.isTagDeclared = wanted;
}

void step(GameState&) {
    syncTag();
    if (g_death.cooldown > 0) --g_death.cooldown;
}

void beginAttempt(GameState& game) {
    if (game.gameMode & (GameMode::Hub | GameMode::Battle)) return;
    // The exchange clears the flag and tells whether it was set, so the podium is released and the
    // line logged only after a forced loss.
    if (!std::exchange(g_death.hasForcedLoss, false)) return;
    ApCheck_PausePodium(false);
    ApLog_WriteLine("[AP DEATH] new race attempt -> forced-loss latch cleared\n");
}

void goBack(GameState& game) {  // a race that still runs in the restored state has not been lost yet
    g_death.isResetForced = false;
    if (!(game.gameMode & GameMode::RaceOver)) beginAttempt(game);
}

// Also drops the cooldown, the amnesty count and the record of the declared tag, so the next step
// declares the tag again if it is wanted. The podium's pause isn't part of g_death and has to be
// lifted separately.
void forget() {
    g_death = {};
    ApCheck_PausePodium(false);
}
}  // namespace

extern const ApFeature ApDeathLink{.frame = step, .raceStart = beginAttempt, .raceEnd = onRaceEnd, .stateRestored = goBack, .itemsForgotten = forget};

// A setting of 0 turns everything off, a positive one replaces the seed's mode, and a negative one
// follows the seed.
DeathRules ApDeath_Mode() {
    if (!ContentPlan_IsSeedLoaded() || ApSession_IsSoloJobActive()) return {};
    const i32 chosen = g_settings.deathLink, ofSeed = ContentPlan_Options().deathLink, sentBySeed = ContentPlan_Options().deathLinkSend;
    if (chosen == 0) return {};
    // The seed's own cause bits apply only when the player has chosen no mode. With a seed value
    // of 5 (Fall | Loss) and deathLinkSendFall at 0, the result is 4, so only losses are sent.
    u32 sends = chosen > 0 ? sendsOf(chosen) : sentBySeed >= 0 ? u32(sentBySeed) & 7 : sendsOf(ofSeed);
    sends = withChoice(sends, DeathCause::Fall, g_settings.deathLinkSendFall);
    sends = withChoice(sends, DeathCause::Hit, g_settings.deathLinkSendHit);
    sends = withChoice(sends, DeathCause::Loss, g_settings.deathLinkSendLoss);
    const i32 mode = chosen > 0 ? chosen : ofSeed;
    // With mode 0 but some cause still switched on, received deaths act as MaskReset: who sends
    // deaths also receives them.
    return {mode ? DeathMode(mode) : sends ? DeathMode::MaskReset : DeathMode::Off, sends};
}

RaceState Death_RaceState(const GameState& game) {
    const bool isRace = (game.gameMode & GameMode::Adventure) && !(game.gameMode & (GameMode::TrapNotReady | GameMode::Hub));
    if (!isRace || game.overlayIndex != Overlay::Race || Globals().loadStep != LoadStep::None) return RaceState::NotRacing;
    return game.gameMode & GameMode::AnyPause ? RaceState::Paused : RaceState::Racing;
}

void ApDeath_Send(const GameState& game, const std::string& cause) {
    if (!ApDeath_Mode().sends || !(game.gameMode & GameMode::Adventure) || !ApSession_IsSlotConnected()) return;
    // The cooldown is tested before the amnesty count goes up, so a death held here doesn't bring
    // the next sent one closer.
    if (g_death.cooldown > 0) return ApLog_Print("[AP DEATH] held by cooldown (%df left): %s\n", g_death.cooldown, cause.c_str());
    const i32 limit = std::max(ContentPlan_Options().deathLinkAmnesty, 1);
    // With an amnesty of 3, two deaths are held and the third is sent, after which the count
    // starts again. An amnesty of 0 or less acts like 1, which sends each death.
    if (++g_death.held < limit) return ApLog_Print("[AP DEATH] held by amnesty (%d/%d): %s\n", g_death.held, limit, cause.c_str());
    g_death.held = 0;
    g_death.cooldown = frames(SendPause);
    deathlink_send(cause);
    ApLog_Print("[AP DEATH] sent: %s\n", cause.c_str());
}

void ApDeath_SendWeaponHit(Driver* victim, i32 type, i32 reason) {
    const bool isPlayer = victim->driverId == 0 && !(victim->kartFlags & KartFlag::ComputerDriven) && !(Game().gameMode & GameMode::RaceOver);
    // The range test must come before isSameTouch, which uses the type as an index into
    // g_death.touched.
    if (!isPlayer || type < HitKind::SpinOut || type > HitKind::Torched || isSameTouch(type, reason)) return;
    // Tested only after isSameTouch has noted the frame, so a forced hit by an obstacle also
    // starts a touch, and its repeats don't count as new deaths.
    if (g_death.isHitForced || g_death.isResetForced || g_death.hasForcedLoss) return;
    if (ApDeath_Mode().sends & DeathCause::Hit) ApDeath_Send(Game(), hitText(type, reason));
}

bool ApDeath_HitUnsent(Driver& kart, i32 kind, i32 reason) {
    // The flag must be set during Kart_ApplyHit, so that ApDeath_SendWeaponHit ignores a hit
    // reported from there. Putting the former value back keeps the flag set for an outer call if
    // calls are nested.
    const bool before = std::exchange(g_death.isHitForced, true);
    const bool struck = Kart_ApplyHit(&kart, kind, nullptr, reason);
    g_death.isHitForced = before;
    return struck;
}

void ApDeath_OnLoss(const GameState& game, DeathLoss loss) {
    // Indexed by DeathLoss, so the order must match that enum.
    constexpr const char* Texts[] = {"lost the race", "lost the gem cup", "restarted the race", "quit the race"};
    if (!(ApDeath_Mode().sends & DeathCause::Loss) || !(game.gameMode & GameMode::Adventure) || g_death.hasForcedLoss || !counts(game, loss)) return;
    const char* const text = Texts[i32(loss)];
    const RaceStakes& stakes = ApDeath_CurrentStakes(game);
    if (stakes.areHigh) return ApDeath_Send(game, text);
    ApLog_Print("[AP DEATH] race_loss not sent (%s): race exempt, %s\n", text, stakes.reason);
}
