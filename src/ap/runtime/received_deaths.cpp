// Deaths received from other players, and the player's own falls.
#include "ap/runtime/death_state.h"

#include "ap/runtime/ap_feed.h"
#include "ap/runtime/checks.h"
#include "ap/runtime/features.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/log.h"
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_queries.h"
#include "game/world/race/race_end.h"
#include "game/world/weapons/mask.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace ids;

namespace {
// In frames of 1/30 s. Patience: how long a received death may wait in a running race until it can strike; LongPause: how long no deaths are sent after the
// strike.
constexpr i32 Patience = 10, LongPause = 150;

// `patience` is in game frames, already converted by `frames`, and falls only when an attempt in a
// running race fails.
struct Pending {
    std::string cause, source;
    i32 patience;
    bool isPauseTold = false;
};
// At most one death waits; a newer one replaces it.
std::optional<Pending> s_pending;
bool s_isFallCounted;  // true: the mask already held the player's kart in the last frame, so this fall was handled

// The pointer may lead into the death's own string, so it must not be used after `s_pending` is
// reset.
const char* causeOf(const Pending& death) { return death.cause.empty() ? "a death" : death.cause.c_str(); }

void ApDeath_ShowBanner(const Pending& death) {
    constexpr std::size_t LongestName = 16;
    std::string_view text = death.cause;
    // The first notice already shows the name, so it is cut from the cause: source "P2" with cause
    // "P2 fell off" leaves "fell off".
    if (!death.source.empty() && text.starts_with(death.source)) text.remove_prefix(death.source.size());
    // For an empty text or one of spaces only, the search returns `npos`; the limit keeps
    // `remove_prefix` in range, and the empty rest is shown as "DIED".
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    const std::string name = death.source.empty() ? "A PLAYER" : ApFeed_Filter(death.source, LongestName);
    ApFeed_PushNotice("DEATHLINK: " + name, false);
    ApFeed_PushNotice(text.empty() ? "DIED" : text, false);
}

// Requires a pending death. The reset comes last because the messages still read its cause and
// source.
void DeathLink_DropPending(const char* reason) {
    constexpr std::size_t LongestName = 10;
    ApLog_Print("[AP DEATH] dropped: %s (%s)\n", reason, causeOf(*s_pending));
    ApFeed_PushNotice("DEATHLINK IGNORED", true);
    ApFeed_PushNotice(ApFeed_Filter(s_pending->source, LongestName) + ": " + reason, true);
    s_pending.reset();
}

// The cooldown keeps the death's effects from being sent as new deaths.
std::string DeathLink_TakePending() {
    // Banner and copy of the cause come before the reset, which destroys the strings. Callers use
    // this function before they strike, so the cooldown is already running when the effect begins.
    ApDeath_ShowBanner(*s_pending);
    std::string cause = causeOf(*s_pending);
    s_pending.reset();
    g_death.cooldown = frames(LongPause);
    return cause;
}

void losePatience() {
    // A value of 10 survives nine failed attempts; the tenth drops the death.
    if (--s_pending->patience <= 0) DeathLink_DropPending("could not apply");
}

bool isOnSoundGround(const Driver& kart) { return kart.quadUnder && kart.currentQuad && !(kart.currentQuad->quadFlags & QuadFlag::FallOrGrid); }

bool ApDeath_ApplyMaskReset(Driver& kart) {
    constexpr u32 Held = GameMode::StartIntro | GameMode::Freeze;
    Thread* const thread = kart.kartInstance ? kart.kartInstance->thread.get() : nullptr;
    // Every condition is tested before the death is taken, because taking it can't be undone.
    // Returning false leaves it pending and costs one frame of patience.
    if (!thread || !Kart_IsFree(kart) || !isOnSoundGround(kart) || (Game().gameMode & Held) || Game().startCountdown > 0) return false;
    const std::string cause = DeathLink_TakePending();
    // Tells `watchFalls` that this fall came from another player, so it isn't sent back as a new
    // death.
    g_death.isResetForced = true;
    Kart_UseMask(thread, &kart);
    ApLog_Print("[AP DEATH] received -> forced mask reset (%s)\n", cause.c_str());
    return true;
}

bool applyHit(Driver& kart) {
    if (!Kart_IsFree(kart) || Game().startCountdown > 0) return false;
    const std::string cause = DeathLink_TakePending();
    const bool struck = ApDeath_HitUnsent(kart, HitKind::SpinOut, HitReason::Other);
    ApLog_Print("[AP DEATH] received -> weapon hit, %s (%s)\n", struck ? "spun out" : "absorbed by a shield, mask or invincibility", cause.c_str());
    // A hit that was absorbed also uses up the death, so it doesn't strike again.
    return true;
}

bool applyLoss(GameState& game, const Driver& player) {
    // A player who has finished can't lose any more, so the death waits and runs out of patience.
    if (game.startCountdown > 0 || (player.kartFlags & KartFlag::Finished)) return false;
    const std::string cause = DeathLink_TakePending();
    // The flag and the podium pause are set before `Race_Lose`, so whatever that call sets off
    // already finds them in place.
    g_death.hasForcedLoss = true;
    ApCheck_PausePodium(true);
    Race_Lose(game);
    const char* const what = game.gameMode & GameMode::Crystal ? "crystal challenge failed"
                             : game.gameMode & GameMode::Relic ? "relic race failed, retry offered"
                                                               : "race loss";
    ApLog_Print("[AP DEATH] received -> %s (%s)\n", what, cause.c_str());
    return true;
}

bool apply(GameState& game, Driver& player, DeathMode mode) {
    switch (mode) {
    case DeathMode::RaceLoss: return applyLoss(game, player);
    case DeathMode::WeaponHit: return applyHit(player);
    default: return ApDeath_ApplyMaskReset(player);
    }
}

void tellDropped() {
    const u32 dropped = ApSession_TakeDeathLinkDropCount();
    if (!dropped) return;
    ApLog_Print("[AP DEATH] dropped: %u earlier deaths (inbox full)\n", dropped);
    ApFeed_PushNotice("DEATHLINK IGNORED", true);
    ApFeed_PushNotice(std::to_string(dropped) + " MORE: TOO MANY", true);
}

void receive() {
    tellDropped();
    // Empties the inbox in one frame, and the last death popped stays. If three arrive together,
    // the first two are dropped with a notice.
    while (std::optional<ReceivedDeath> death = ApSession_PopDeathLink()) {
        if (s_pending) DeathLink_DropPending("newer death");
        s_pending = Pending{std::move(death->cause), std::move(death->source), frames(Patience)};
    }
}

void strike(GameState& game, DeathMode mode) {
    const RaceState state = Death_RaceState(game);
    Driver* const player = game.drivers[0];
    if (state == RaceState::NotRacing || !player) return DeathLink_DropPending("not in a race");
    if (state == RaceState::Racing) {
        if (!apply(game, *player, mode)) losePatience();
    } else if (!std::exchange(s_pending->isPauseTold, true)) {
        ApLog_WriteLine("[AP DEATH] received while paused -> held until the race resumes\n");
    }
}

bool isPlayerDown(const GameState& game) {
    const Driver* const player = game.drivers[0];
    return player && player->kartState == KartState::MaskGrabbed;
}

void watchFalls(const GameState& game, u32 sends) {
    const bool isDown = isPlayerDown(game);
    // The exchange updates the flag in every call, so a fall that lasts many frames is handled
    // only in its first one.
    if (std::exchange(s_isFallCounted, isDown) || !isDown) return;
    // The exchange must stand first: after a forced loss, the second test alone would skip it and
    // leave the reset flag set for a later fall.
    if (std::exchange(g_death.isResetForced, false) || g_death.hasForcedLoss) return;
    if (Death_RaceState(game) == RaceState::Racing && (sends & DeathCause::Fall)) ApDeath_Send(game, "wiped out");
}

void forget() {
    s_pending.reset();
    s_isFallCounted = false;
}

// While the rules are off, arriving deaths are thrown away, so none of them strikes when the rules
// are turned on later.
void discardAll() {
    forget();
    while (ApSession_PopDeathLink()) {}
    ApSession_TakeDeathLinkDropCount();
}

void step(GameState& game) {
    const DeathRules rules = ApDeath_Mode();
    if (!rules.areOn()) return discardAll();
    receive();
    // Comes after `receive`, so the newest death strikes, and before `watchFalls`, so a reset
    // forced in this frame is already marked when falls are checked.
    if (s_pending) strike(game, rules.mode);
    watchFalls(game, rules.sends);
}
}  // namespace

// A fall that began before the state was saved sends no death.
extern const ApFeature ApReceivedDeaths{
    .frame = step, .stateRestored = [](GameState& game) { s_isFallCounted = isPlayerDown(game); }, .itemsForgotten = forget};
