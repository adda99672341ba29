/*
 * Decides what a hit does to a kart and who gets the credit. Kart_ApplyHit sends players to
 * Kart_HitPlayer and computer karts to Robot_ApplyHit, unless Kart_AbsorbHit takes the hit first.
 * Kart_HitPlayer goes through the kart's protections in order, then changes its state, and
 * counters, score and popup follow only if that change was accepted. The new state is not entered
 * here: a hit leaves an entry function in steps and a time in stateTimer. Kart_HitPlayer returns 1
 * for a hit that counts, Kart_AbsorbHit for one that was stopped.
 */
#include "game/world/weapons/hits.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/table.h"
#include "game/asks/checks.h"
#include "game/asks/race_field.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/rumble.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/view/view_point.h"
#include "game/world/kart/kart_states.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/battle_score.h"
#include "game/world/robot/robot_hits.h"
#include "game/world/weapons/boss_weapons.h"
#include "game/world/weapons/mask.h"
#include "game/world/weapons/shield.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 GuardAfterShield = 672;  // ticks for which a kart can't be hit after the loss of its shield
constexpr i16 SquashTicks = 3840, BurnTicks = 3840;
constexpr i16 SpinTicks = 960, BlownUpTicks = 2400, SquashedSpinTicks = 240, TorchedSpinTicks = 1920, RemovedTicks = 3360;

void say(const Driver& d, i32 line) { VoiceLine_RequestForDriver(line, &d, VoiceLineEveryone); }

bool loseShield(Driver& d, i32 guardTicks) {
    if (!d.shieldInstance) return false;
    Shield_Break(d);
    // With 0, an earlier guard time stays as it is.
    if (guardTicks) d.invulnerableTicks = guardTicks;
    say(d, ids::VoiceLine::Protected);
    return true;
}

bool spins(const Driver& d) {  // also true while a spinning or squashed kart crashes
    return d.kartState == KartState::Spinning || (d.kartState == KartState::Crashing && (d.spinVelocity || d.effectTimerA));
}

void enterNext(Driver& d, Fn<DriverStep> state, i16 ticks) {
    d.steps[DriverSlot::EnterState] = state;
    d.stateTimer = ticks;
}

void spin(Driver& d, i16 ticks) {
    d.stateTimer = ticks;  // also restarts the time of a kart that is spinning already
    if (!spins(d)) d.steps[DriverSlot::EnterState] = callback<Kart_EnterSpinState>;
}

bool blowUp(Driver& d) {
    // The second test catches a kart that was blown up a moment ago but has not entered the state
    // yet, so two hits at once count as one.
    if (d.kartState == KartState::Blasted || d.steps[DriverSlot::EnterState] == callback<Kart_EnterBlownUpState>) return false;
    enterNext(d, callback<Kart_EnterBlownUpState>, BlownUpTicks);
    d.effectTimerA = 0;
    say(d, ids::VoiceLine::HitByWeapon);
    return true;
}

void squash(Driver& d) {
    if (!spins(d)) {
        Kart_PlaySound(d, Sound::Squash);
        say(d, ids::VoiceLine::Squished);
    }
    spin(d, SquashedSpinTicks);
    // This comes after spin because spins reads effectTimerA. Set earlier, it would make a
    // crashing kart pass for one that spins already, and the spin state would not be entered.
    d.effectTimerA = SquashTicks;
}

void torch(Driver& d) {
    // While the kart burns, another fire only restarts the times, without sound or voice.
    if (!d.effectTimerB) {
        Sound_PlayEffectDefault(Sound::Torched, SoundRetrigger);
        say(d, ids::VoiceLine::HitByWeapon);
    }
    d.effectTimerB = BurnTicks;
    spin(d, TorchedSpinTicks);
}

void remove(Driver& d) {
    enterNext(d, callback<Kart_EnterRemovedState>, RemovedTicks);
    say(d, ids::VoiceLine::HitByWeapon);
}

bool suffer(Driver& d, i32 type) {
    switch (type) {
    // Only blowUp can refuse a hit. The other kinds count each time, even on a kart that spins
    // already.
    case HitKind::BlownUp: return blowUp(d);
    case HitKind::Squished: squash(d); break;
    case HitKind::Torched: torch(d); break;
    case HitKind::Removed: remove(d); break;
    default: spin(d, SpinTicks); break;
    }
    return true;
}

struct ReasonCounters {  // null: no counter
    u8 Driver::*suffered;
    u8 Driver::*landed;
};
constexpr auto Counters = Table_Of<ReasonCounters>({{nullptr, nullptr},
                                                    {&Driver::hitByBombs, &Driver::bombHitsLanded},
                                                    {&Driver::hitByCrates, nullptr},
                                                    {&Driver::hitByMissiles, &Driver::missileHitsLanded},
                                                    {nullptr, &Driver::potionHitsLanded},
                                                    {nullptr, &Driver::squashHitsLanded}});

void count(Driver& victim, Driver* attacker, i32 reason) {
    // As u32 a negative reason becomes huge, so one test covers both ends of the table.
    if (u32(reason) >= std::size(Counters)) return;
    const ReasonCounters& counters = Counters[reason];
    if (counters.suffered) ++(victim.*counters.suffered);
    // A kart that hits itself has suffered a hit but landed none.
    if (counters.landed && attacker && attacker != &victim) ++(attacker->*counters.landed);
}

void placePopup(Driver& attacker) {
    constexpr i32 OverKart = 20;
    // the number of hits appears on the attacker's part of the screen, and computer racers have none
    if (attacker.driverId >= Game().playerCount || !attacker.kartInstance) return;
    const CameraView& view = Game().viewRecords[attacker.driverId];
    const ViewPoint point = View_LoadAndProject(view, attacker.kartInstance->matrix.t);
    attacker.hitPopupX = i16(view.x + point.x());
    attacker.hitPopupY = i16(view.y + point.y() - OverKart);
}

void addToPopup(Driver& attacker, i32 points) {
    const i16 all = i16(frames(HitPopupFrames));  // hits add up until the popup is first drawn
    // A frame count that still equals all means that the popup has not been drawn since the last
    // hit. Two hits in one frame show 2, while a hit some frames later starts again at 1.
    attacker.hitPopupValue = (attacker.hitPopupFrames == all ? attacker.hitPopupValue : 0) + points;
    attacker.hitPopupFrames = all;
}

void score(Driver& victim, Driver& attacker, i32 reason) {
    GameState& game = Game();
    placePopup(attacker);
    Battle_ScoreHit(&attacker, &victim);
    // Kart_HitPlayer scores only while the race is not over, so the flag is set at this point only
    // if this very hit has ended it.
    if (game.gameMode & GameMode::RaceOver) attacker.finalHitReasonDealt = u8(reason);
    const bool losesPoint = (game.gameMode & GameMode::BattlePoints) && Battle_AreTeamMates(attacker, victim);
    addToPopup(attacker, losesPoint ? -1 : 1);
    // The mask keeps the index between 0 and 7.
    ++victim.hitsFromDriver[attacker.driverId & 7];
    ++attacker.hitsOnDriver[victim.driverId & 7];
    if (&victim != &attacker) ++attacker.hitsLanded;
}

void interrupt(Driver& d) {
    // a kart that is spinning already goes on spinning
    if (d.steps[DriverSlot::EnterState]) d.kartState = KartState::Driving;
    d.reserves = 0;
    Pad_SetRumbleA(d, 8, 0);
    Pad_SetRumbleB(d, 8, 127);
}

void showAgain(Driver& d) {
    if (!d.kartInstance) return;
    // Both flags are cleared so that a kart that was hidden when the hit came can be seen and
    // touched again.
    d.kartInstance->flags &= ~InstanceFlag::Hidden;
    if (Thread* const thread = d.kartInstance->thread) thread->flags &= ~ThreadFlag::NoContact;
}
}  // namespace

int Kart_ApplyHit(Driver* victim, i32 type, Driver* attacker, i32 reason) {
    GameState& game = Game();
    if (!(victim->kartFlags & KartFlag::ComputerDriven)) return Kart_HitPlayer(victim, type, attacker, reason);
    if (Kart_AbsorbHit(victim, game)) return 0;
    // In this race each hit that gets through to a computer kart becomes a spin-out: BlownUp, for
    // example, arrives as SpinOut.
    const bool finalRace = game.levelId == Level::ZyroxOutpost && (game.gameMode & GameMode::BossRace) && ApCup_CurrentIndex() == -1;
    return Robot_ApplyHit(victim, finalRace ? i32(HitKind::SpinOut) : type, attacker, reason);
}

int Kart_HitPlayer(Driver* victim, i32 type, Driver* attacker, i32 reason) {
    Driver& d = *victim;
    d.pendingHitKind = 0;
    if (d.kartState == KartState::MaskGrabbed) return 0;
    if ((d.kartFlags & KartFlag::MaskOn) || d.invulnerableTicks || d.kartState == KartState::FollowPath) {
        say(d, ids::VoiceLine::Protected);
        return 0;
    }
    // The shield comes before the answer to HitKind::Test, so even a test breaks it and returns 0.
    if (loseShield(d, GuardAfterShield)) return 0;
    if (type == HitKind::Test) return 1;
    if (reason == HitReason::MaskRam && attacker && !Mask_Strikes(*attacker, d)) {  // the mask has hit this kart already, so the kart only goes on spinning
        // The time can only grow: 400 ticks left become 960, while 2400 stay 2400.
        d.stateTimer = std::max(d.stateTimer, SpinTicks);
        return 0;
    }
    if (!suffer(d, type)) return 0;
    count(d, attacker, reason);
    ApDeath_SendWeaponHit(victim, type, reason);
    interrupt(d);
    if (attacker && !(Game().gameMode & GameMode::RaceOver)) score(d, *attacker, reason);
    showAgain(d);
    return 1;
}

int Kart_AbsorbHit(Driver* victim, GameState&) {
    if (!victim || !(victim->kartFlags & KartFlag::ComputerDriven) || victim->kartState == KartState::MaskGrabbed) return 0;
    const BossWeapons& boss = Boss_Weapons();
    // For computer karts other than the protected boss, a shield stops hits only while the roster
    // override is live. Otherwise && skips loseShield and the shield stays whole. The 0 gives no
    // guard time afterwards.
    if (boss.protectedBoss.get() != victim || !boss.bossProtection) return ApRace_IsRosterOverrideLive() && loseShield(*victim, 0);
    // Mask and guard time come before the shield, so a hit that they stop does not cost the boss
    // its shield.
    if ((boss.bossMask && (victim->kartFlags & KartFlag::MaskOn)) || victim->invulnerableTicks) {
        say(*victim, ids::VoiceLine::Protected);
        return 1;
    }
    return loseShield(*victim, GuardAfterShield);
}
