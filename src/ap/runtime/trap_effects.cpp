/*
 * Carries out the effects of traps on a kart. The Trap_ functions share one form: they get a
 * TrapRun, which holds the state between calls, and the moment with the game and the kart. A trap
 * that can't act yet returns without setting isDone, so that a later call can try again; those
 * that hit the kart go through strike. The functions that keep up a boost, jump or choose a side
 * never set isDone themselves.
 */
#include "ap/runtime/trap_effects.h"

#include "ap/runtime/death_link.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/sound.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "game/world/camera/view_flash.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/kart/kart_queries.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/cloud.h"
#include "game/world/weapons/warp_ball.h"
#include "game/world/weapons/weapon_roulette.h"
#include "game/world/weapons/weapon_use.h"

#include <algorithm>
#include <utility>

using namespace ids;

namespace {
constexpr i32 TicksOfSecond = 960;

// The waiting flags in gameMode2 count only in a hub; the shield flag and the kart's mask guard
// everywhere.
bool isGuarded(const TrapMoment& moment) {
    constexpr u32 Waits = GameMode2::SpawnAtBoss | GameMode2::FreezePodium | GameMode2::FreezeDoor;
    const GameState& game = moment.game;
    const bool isHubBusy = (game.gameMode & GameMode::Hub) && (game.gameMode2 & Waits);
    return (game.gameMode & GameMode::TrapShielded) || isHubBusy || (moment.kart.kartFlags & KartFlag::MaskOn);
}

// A hit that is still pending also holds a trap back, so that two hits don't meet on the same
// kart.
bool mayStrike(const TrapMoment& moment) { return Kart_IsFree(moment.kart) && !isGuarded(moment) && !moment.kart.pendingHitKind; }

// False means that no hit took place, and callers must then leave the run unfinished. The checks
// come first, so a guarded kart never reaches the hit itself.
bool strike(const TrapMoment& moment, i32 kind, i32 reason) { return mayStrike(moment) && ApDeath_HitUnsent(moment.kart, kind, reason); }

// A roulette that is still turning is not yet a weapon.
bool holdsWeapon(const Driver& kart) { return kart.weaponKind != Weapon::None && kart.weaponKind != Weapon::Roulette; }

// The last rival is the one with the highest rank number among computer-driven karts that haven't
// finished. Karts in the mask's grip, in a warp pad or frozen are passed over; null if nobody
// remains.
Driver* lastRival(GameState& game) {
    Driver* last = nullptr;
    for (const Ptr<Driver> rival : game.drivers) {
        if (!rival || !(rival->kartFlags & KartFlag::ComputerDriven) || (rival->kartFlags & KartFlag::Finished)) continue;
        const bool isAway = rival->kartState == KartState::MaskGrabbed || rival->kartState == KartState::WarpPad || rival->kartState == KartState::Freeze;
        if (!isAway && (!last || rival->rank > last->rank)) last = rival;
    }
    return last;
}
}  // namespace

void Trap_KeepUsf(TrapRun&, const TrapMoment& moment) {
    constexpr i16 LeastReserves = 1200;
    Driver& kart = moment.kart;
    // The cap keeps speedHigh plus the boost within an i16: with speedHigh 30000 and speedLow
    // 29000, 8000 is cut to 2767.
    const i32 speed = std::min(8 * (kart.stats.speedHigh - kart.stats.speedLow), 0x7FFF - kart.stats.speedHigh);
    if (!Kart_IsFree(kart)) return;
    kart.reserves = std::max(kart.reserves, LeastReserves);
    // Taking the larger value leaves a stronger boost untouched.
    kart.turboSpeed = i16(std::max<i32>(kart.turboSpeed, speed));
    kart.kartFlags |= KartFlag::Turbo;
}

// The boost of a turbo pad, which works even if the player has received no boosts.
void Trap_KeepBoost(TrapRun&, const TrapMoment& moment) {
    constexpr i32 Strong = 128;
    // Waits until the reserves are used up, so repeated calls don't pile up boosts.
    if (Kart_IsFree(moment.kart) && moment.kart.reserves <= 0) Kart_AddTurbo(&moment.kart, TicksOfSecond, TurboFlag::Ground, Strong);
}

void Trap_Jump(TrapRun&, const TrapMoment& moment) {
    if (Kart_IsFree(moment.kart) && !moment.kart.jumpRequest) moment.kart.jumpPressed = 1;
}

// The static side outlives the run, so successive runs alternate: -1, then 1, then -1.
void Trap_ChooseSide(TrapRun& run, const TrapMoment&) {
    static i32 side = 1;
    run.memory = side = -side;
}

// A kart without fruit still gets the sound and ends the trap.
void Trap_TakeFruit(TrapRun& run, const TrapMoment& moment) {
    if (!mayStrike(moment)) return;
    Kart_LoseFruit(moment.kart, moment.kart.fruitCount);
    Kart_PlaySound(moment.kart, Sound::Glass);
    run.isDone = true;
}

void Trap_LeakFruit(TrapRun& run, const TrapMoment& moment) {
    if (run.clock < TicksOfSecond) return;
    // Subtracting keeps the remainder: a clock of 1000 goes on from 40, so the losses don't drift
    // apart.
    run.clock -= TicksOfSecond;
    Kart_LoseFruit(moment.kart, 1);
    Kart_PlaySound(moment.kart, Sound::Hop);
    run.isDone = !moment.kart.fruitCount;
}

void Trap_Reroll(TrapRun& run, const TrapMoment& moment) {
    Driver& kart = moment.kart;
    // Memory 0 means that the roulette has not been started; afterwards the trap just waits for it
    // to stop.
    if (run.memory) {
        run.isDone = kart.weaponKind != Weapon::Roulette;
    } else if (holdsWeapon(kart) && Kart_IsFree(kart)) {
        // The added 1 keeps the mark above zero even for weapon kind 0.
        run.memory = kart.weaponKind + 1;
        kart.weaponKind = Weapon::None;
        Roulette_Start(kart);
    }
}

void Trap_AwaitUse(TrapRun& run, const TrapMoment& moment) {
    // Packs kind and count into one number: kind 2 with 3 left gives 516, and 0 means no weapon.
    // Using one up, losing it or getting another changes the number, which ends the trap.
    const i32 held = holdsWeapon(moment.kart) ? moment.kart.weaponKind * 256 + moment.kart.weaponCount + 1 : 0;
    if (!run.memory) run.memory = held;
    run.isDone = run.memory && held != run.memory;
}

// The clock restarts at the hit, so the time spent waiting for a chance doesn't shorten the second
// that follows.
void Trap_Flatten(TrapRun& run, const TrapMoment& moment) {
    if (run.memory) {
        run.isDone = run.clock >= TicksOfSecond;
    } else if (strike(moment, HitKind::Squished, HitReason::Other)) {
        run.memory = 1;
        run.clock = 0;
    }
}

void Trap_BlowUp(TrapRun& run, const TrapMoment& moment) {
    constexpr i16 Shake = -30;
    if (!strike(moment, HitKind::BlownUp, HitReason::Dropped)) return;
    Kart_PlaySound(moment.kart, Sound::Glass);
    moment.kart.hitShake = Shake;
    run.isDone = true;
}

// The strike comes first: if it fails, there is no cloud, flash or sound, and the next call starts
// afresh.
void Trap_Poison(TrapRun& run, const TrapMoment& moment) {
    constexpr i16 Shake = 30;
    if (!strike(moment, HitKind::SpinOut, HitReason::Dropped)) return;
    Kart_PlaySound(moment.kart, Sound::Glass);
    Kart_BirthCloud(&moment.kart);
    View_Flash(moment.kart);
    moment.kart.hitShake = Shake;
    run.isDone = true;
}

void Trap_ClockOut(TrapRun& run, const TrapMoment& moment) {
    constexpr i16 Ticks = 7680, Flash = 4;
    Driver& kart = moment.kart;
    const bool isFree = !kart.clockTicks && !kart.shieldInstance && !kart.invulnerableTicks && kart.effectTimerA <= 0;
    // The test of isFree must precede strike, which would already hit the kart.
    if (!isFree || !strike(moment, HitKind::SpinOut, HitReason::Other)) return;
    kart.clockTicks = Ticks;
    kart.clockFlash = i16(frames(Flash));
    Sound_PlayEffectDefault(Sound::Clock, SoundRetrigger);
    run.isDone = true;
}

// The last rival that is driving launches a warp ball. The trap waits while another warp ball is on its way.
void Trap_LaunchWarpBall(TrapRun& run, const TrapMoment& moment) {
    if ((moment.game.gameMode & GameMode::WarpBallOut) || !WarpBall_CanRun()) return;
    Driver* const rival = lastRival(moment.game);
    if (!rival) return;
    const u8 fruit = std::exchange(rival->fruitCount, u8(0));  // a rival with ten fruit would fire the stronger warp ball
    Kart_UseWeapon(rival, Weapon::WarpBall, 0);
    rival->fruitCount = fruit;
    // The flag was clear on entry, so finding it set means that this launch worked; otherwise the
    // trap tries again.
    run.isDone = moment.game.gameMode & GameMode::WarpBallOut;
}
