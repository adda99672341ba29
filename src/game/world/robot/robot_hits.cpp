#include "game/world/robot/robot_hits.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/table.h"
#include "game/asks/checks.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/voice_request.h"
#include "game/world/kart/kart_effects.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/tnt_on_head.h"

namespace {
using namespace ids;

constexpr i16 SquashTicks = 3840, BurnTicks = 3840;

// What a hit does to a computer kart, by HitKind. spin: first speed of the turn; speedShare: divides the kart's speed; rise: speed upwards.
struct Reaction {
    RobotReaction kind;
    i16 time;  // first value of Driver::robotHitTimer
    i16 spin, speedShare, rise;
};
constexpr auto Reactions = Table_Of<Reaction>({
    {RobotReaction::None, 0, 0, 1, 0},
    {RobotReaction::Spin, 0, 616, 4, 768},
    {RobotReaction::Tumble, 60, 0, 8, 0x2800},
    {RobotReaction::Blast, 3840, 0, 2, 768},
    {RobotReaction::Spin, 0, 616, 4, 768},
    {RobotReaction::Rescue, 3360, 0, 1, 0},
});

void countHit(Driver& attacker, i32 type) {
    ++attacker.hitsLanded;
    if (type == HitKind::Squished) ++attacker.squashHitsLanded;
}

void hearHit(const Driver& d, i32 type) {  // a hazard hits a kart again in each frame, but a flat or burning kart makes no further sound
    if (type == HitKind::Squished && !d.effectTimerA) Kart_PlaySound(d, Sound::Squash);
    if (type == HitKind::Torched && !d.effectTimerB) Kart_PlaySound(d, Sound::Torched);
}

// `Robot_RescueStart` brings the kart back.
void leaveTrack(Driver& d) {
    d.kartState = KartState::MaskGrabbed;  // set immediately, since a second hit in this frame would leave the kart hidden
    if (!d.kartInstance) return;
    d.kartInstance->flags |= InstanceFlag::Hidden;
    if (Thread* const thread = d.kartInstance->thread) thread->flags |= ThreadFlag::NoContact;
}
}  // namespace

void Robot_OnHit(Driver* driver, i32 type, Driver*, bool newlyHit) {
    Driver& d = *driver;
    const Reaction& reaction = Reactions[type];
    d.robotFlags |= RobotFlag::HitReaction | RobotFlag::NoEffects;
    Kart_StopGroundSounds(d);
    d.hitKind = reaction.kind;
    d.robotHitTimer = reaction.time;
    d.bounceCount = 0;
    if (type == HitKind::Removed) leaveTrack(d);
    if (!newlyHit) return;
    d.pathSpeed /= reaction.speedShare;
    d.vertSpeed = std::max<i32>(d.vertSpeed, reaction.rise);
    d.spinAngle = reaction.spin;
}

int Robot_ApplyHit(Driver* driver, i32 type, Driver* attacker, i32 reason) {
    Driver& d = *driver;
    if (d.kartState == KartState::MaskGrabbed) return 0;
    if (type == HitKind::Test) return 1;
    if (type < HitKind::SpinOut || type > HitKind::Removed) type = HitKind::SpinOut;
    const bool newlyHit = !(d.robotFlags & RobotFlag::HitReaction);
    if (!newlyHit && reason == HitReason::MaskRam) return 0;  // a mask doesn't hit a kart that still reacts to a hit
    d.reserves = d.turboSpeed = 0;
    if (d.driverId < Game().playerCount) hearHit(d, type);
    if (type == HitKind::Squished) d.effectTimerA = SquashTicks;
    if (type == HitKind::Torched) d.effectTimerB = BurnTicks;
    if (newlyHit) VoiceLine_RequestForDriver(ids::VoiceLine::HitByWeapon, &d, VoiceLineEveryone);
    if (attacker && attacker != driver) {
        countHit(*attacker, type);
        ApHit_OnWeaponHit(d, *attacker, type);
    }
    Robot_OnHit(driver, type, attacker, newlyHit);
    return 1;
}
