/*
 * Switches a kart between behaviours by replacing the row of callbacks in Driver::steps. Each
 * StateSteps constant pairs a state id with such a row; the functions that enter a state first
 * adjust the driver's fields and then let `enter` copy the row. From then on the row's own state
 * step decides when to leave, by input, a fall or a timer that has run out, and calls the next
 * entering function. A fall leads through Kart_UseMask, a finished hit through
 * Driver_EnterDrivingState. Removed, Out and Carried share one id, so code that tests kartState
 * can't tell them apart.
 */
#include "game/world/kart/kart_states.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/world/camera/camera_place.h"
#include "game/world/collision/coll.h"
#include "game/world/hazards/level_zones.h"
#include "game/world/kart/kart_body.h"
#include "game/world/kart/kart_contact.h"
#include "game/world/kart/kart_drift.h"
#include "game/world/kart/kart_effects.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/kart/kart_input.h"
#include "game/world/kart/kart_motion.h"
#include "game/world/kart/kart_move.h"
#include "game/world/kart/kart_speed.h"
#include "game/world/kart/kart_steering.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/battle_score.h"
#include "game/world/race/start_points.h"
#include "game/world/weapons/mask.h"
#include <algorithm>
#include <cstdlib>

namespace {
using namespace ids;

struct StateSteps {
    u8 state;
    Fn<DriverStep> slot[DriverSlotCount];
};

void drivingStep(Thread* thread, Driver* driver);
void driftingStep(Thread* thread, Driver* driver);
void standingStep(Thread* thread, Driver* driver);
void heldStep(Thread* thread, Driver* driver);
void revvingStep(Thread* thread, Driver* driver);
void removedStep(Thread* thread, Driver* driver);

// The position of an argument is its DriverSlot index, so a step that is moved or left out shifts
// the ones after it into wrong slots. `nullptr` keeps a place for a slot that the state doesn't
// use.
template <DriverStep*... steps> StateSteps stateOf(u8 state) { return {state, {callback<steps>...}}; }

// Makes a state in which the kart moves by the usual physics. The parameters are the steps that differ between these states.
template <DriverStep* input, DriverStep* step, DriverStep* heading, DriverStep* speed = Kart_SpeedStep> StateSteps moving(u8 state) {
    return stateOf<nullptr, input, step, Kart_EngineSoundCallback, heading, Kart_Move, Kart_MoveAndCollide, Kart_CollideWithKarts, speed, Kart_UpdateBodyPose,
                   Kart_UpdateSteerAnimation, Kart_EffectsStep, nullptr>(state);
}
const StateSteps Driving = moving<Kart_ReadPad, drivingStep, Kart_SteerStep>(KartState::Driving);
const StateSteps Drifting = moving<Kart_ReadPad, driftingStep, Kart_DriftSteerStep>(KartState::Drifting);
const StateSteps Standing = moving<Kart_ReadPad, standingStep, Kart_SteerStep, Kart_SpeedSlot>(KartState::Standing);
// This row and the next two have no input step, so the zeros from releaseControls aren't replaced
// by the pad while the state lasts. They share the step that waits for stateTimer and differ in
// how the body turns.
const StateSteps Bumped = moving<nullptr, DriverState_ReturnToDriving, Kart_UpdateHeadingDamped>(KartState::Crashing);
const StateSteps Spinning = moving<nullptr, DriverState_ReturnToDriving, Kart_UpdateHeadingSpin>(KartState::Spinning);
const StateSteps BlownUp = moving<nullptr, DriverState_ReturnToDriving, Kart_UpdateHeadingDecay>(KartState::Blasted);
// heldStep never changes the state, so a held kart stays held until other code enters another
// state.
const StateSteps Held = moving<nullptr, heldStep, Kart_UpdateHeading, Kart_SpeedSlot>(KartState::Freeze);
// Without steps for moving and colliding, the kart stays where it vanished while removedStep
// waits.
const StateSteps Removed = stateOf<nullptr, nullptr, removedStep, Kart_EngineSoundCallback, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                                   nullptr, Kart_AimRespawnCamera>(KartState::MaskGrabbed);
// All slots are empty, so no step of the kart itself can lead out of this state.
const StateSteps Out = {KartState::MaskGrabbed, {}};
const StateSteps Carried = stateOf<nullptr, Kart_ReadPad, MaskWeapon_Update, Kart_EngineSoundCallback, nullptr, nullptr, nullptr, nullptr, nullptr,
                                   Kart_UpdateBodyPose, Kart_UpdateSteerAnimation, nullptr, Kart_AimRespawnCamera>(KartState::MaskGrabbed);
const StateSteps Gate = stateOf<nullptr, nullptr, Kart_FollowGate, Kart_EngineSoundCallback, nullptr, nullptr, nullptr, nullptr, nullptr, Kart_UpdateBodyPose,
                                Kart_UpdateSteerAnimation, nullptr, nullptr>(KartState::FollowPath);
const StateSteps Warp = stateOf<nullptr, nullptr, nullptr, Kart_EngineSoundCallback, Kart_WarpOutStep, nullptr, nullptr, nullptr, nullptr, Kart_UpdateBodyPose,
                                nullptr, nullptr, nullptr>(KartState::WarpPad);

// The whole row is replaced, including slots that a state has set by hand, as revving does. The
// test for the effects step must follow the copy, because it asks about the new state.
void enter(Driver& d, const StateSteps& steps) {
    d.kartState = steps.state;
    std::copy(std::begin(steps.slot), std::end(steps.slot), d.steps);
    if (!d.steps[DriverSlot::Effects]) Kart_StopGroundSounds(d);
}

constexpr i32 SpinCost = 1, RemovalCost = 2, BlowUpCost = 3;  // fruit that the kart loses

// A state without an input step would otherwise keep the last values from the pad, and the kart
// would go on with that gas or steering.
void releaseControls(Driver& d) {
    d.steerInput = 0;
    d.speedTarget = d.gasInput = 0;
    d.jumpPressed = d.jumpRequest = 0;
}

// Stops at 0: with 20 ticks left and a frame of 32, the timer becomes 0 and not -12, so a test for
// exactly 0 finds the end.
void count(i16& timer) { timer = i16(std::max(timer - Game().frameTicks, 0)); }
void count(i32& timer) { timer = std::max(timer - Game().frameTicks, 0); }

// The state steps call this, so the timers run only in states whose step does so; during
// removedStep, for example, they stand still. stateTimer isn't among them, and the steps that use
// it count it themselves.
void countTimers(Driver& d) {
    // Taken before counting, so that the change to 0 is noticed in the one frame in which it
    // happens.
    const bool invisible = d.invisibleTicks > 0;
    for (i16* timer : {&d.jumpTimer, &d.jumpCooldown, &d.turboSoundCooldown, &d.effectTimerA, &d.effectTimerB, &d.clockTicks}) count(*timer);
    for (i32* timer : {&d.invulnerableTicks, &d.invisibleTicks, &d.superEngineTicks}) count(*timer);
    // While the kart is revving, the block keeps its length; it starts to run down in the next
    // state.
    if (d.revBlock && d.kartState != KartState::Revving) d.revBlock = u16(std::max(d.revBlock - Game().frameTicks, 0));
    if (invisible && d.invisibleTicks == 0) Kart_EndInvisibility(d);
    Kart_UpdateReserves(&d);
}

// True in two cases: the kart hangs at the same whole position as before, or there is no ground
// beneath it. A long jump that still moves above ground is no fall.
bool neverLands(const Driver& d) {
    const LVec3 at = Coll_Whole(d.position), before = Coll_Whole(d.previousPosition);
    SVec3 below{i16(at.x), i16(at.y), i16(at.z)};
    return (at.x == before.x && at.y == before.y && at.z == before.z) || !Coll_FindGroundBelow(below);
}

// Either the kart touches a floor that counts as a fall, or it has been in the air for
// LongestAirTime and neverLands agrees. The search for ground comes last, so it runs only for
// karts that have flown that long.
bool hasFallen(const Driver& d) {
    constexpr u32 Floor = 8;
    const LevelBlock* const block = d.currentQuad;
    const bool onFallGround = (d.collisionFlags & Floor) && block && Block_IsFall(*block);
    return onFallGround || ((d.kartFlags & KartFlag::Airborne) && d.airTime >= LongestAirTime && neverLands(d));
}

bool isMovedFromOutside(const Driver& d) {
    const auto any = [](const LVec3& v) { return v.x || v.y || v.z; };
    return any(d.carryVelocity) || any(d.pushDistance) || (d.kartFlags & KartFlag::Touched);
}

// A fall is tested first, since it must win over a drift or a stop in the same frame.
void drivingStep(Thread* thread, Driver* driver) {
    constexpr i32 Still = 32;
    Driver& d = *driver;
    countTimers(d);
    if (hasFallen(d)) return Kart_UseMask(thread, driver);
    // This return skips the clearing of the flags below; driftingStep clears them in its own turn.
    if (Kart_HoldsHop(d) && !d.jumpPressed && Kart_MayDrift(d)) return Kart_EnterDriftState(thread, driver);
    // A kart with boost left or pushed by something isn't idle even at speed 0; without this it
    // would change to standing and back again.
    const bool idle = !d.speedTarget && !d.jumpPressed && !d.reserves && !isMovedFromOutside(d);
    if (idle && (d.kartFlags & KartFlag::OnGround) && std::abs(d.forwardSpeed) <= Still && std::abs(d.sideSpeed) <= Still)
        Kart_EnterStandingState(thread, driver);
    // Cleared only after isMovedFromOutside has read Touched, otherwise a kart that was just
    // touched could count as idle.
    d.kartFlags &= ~(KartFlag::Touched | KartFlag::Jumping);
}

void driftingStep(Thread* thread, Driver* driver) {
    constexpr i32 TooSlow = 3840, Flight = 480;
    Driver& d = *driver;
    countTimers(d);
    Kart_StepDriftGauge(d);
    if (hasFallen(d)) return Kart_UseMask(thread, driver);
    d.kartFlags &= ~(KartFlag::Touched | KartFlag::Jumping);
    // The drift ends when the hop button is let go, the kart gets too slow, the player asks for
    // reverse or a flight lasts more than 480 ticks. The id is still Drifting here, by which
    // Driver_EnterDrivingState knows to call Kart_EndDrift.
    if (!Kart_HoldsHop(d) || d.forwardSpeed < TooSlow || d.speedTarget < 0 || d.airTime > Flight) Driver_EnterDrivingState(thread, driver);
}

// Needs no test for a fall: a kart that loses the ground goes to driving, whose step makes that
// test. Touched stays set for drivingStep, which then doesn't send the kart straight back to
// standing.
void standingStep(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    countTimers(d);
    if (d.speedTarget || d.jumpRequest || d.reserves > 0 || isMovedFromOutside(d) || !(d.kartFlags & KartFlag::OnGround))
        Driver_EnterDrivingState(thread, driver);
}

void heldStep(Thread*, Driver* driver) {
    driver->kartFlags &= ~(KartFlag::Touched | KartFlag::Jumping);
    driver->jumpPressed = driver->jumpRequest = 0;  // a hop would end the held state
    countTimers(*driver);
}

// A lower slideCharge means higher revs.
void takeStartBoost(Driver& d) {
    constexpr u8 GoodRevs = 1;
    constexpr i32 Ticks = 960, Fire = 384;
    // At least 1, because the boost is divided by it.
    const i32 sweet = std::max(d.stats.slideSweetSpot * 32, 1);
    // The boost falls evenly from 960 ticks at charge 0 to 480 at the sweet spot or above. With a
    // stat of 10, `sweet` is 320, and a charge of 160 gives 960 - 480 * 160 / 320 = 720 ticks.
    // Without gas or in another display mode there is none.
    if (d.revDisplayMode == GoodRevs && d.gasInput > 0) Kart_AddTurbo(&d, Ticks - Ticks / 2 * Math_Clamp(d.slideCharge, 0, sweet) / sweet, 0, Fire);
    d.slideCharge = 0;
    d.revDisplayMode = 0;
}

// heldStep runs even in the last frame, so a hop pressed during the countdown isn't carried into
// driving. The boost is given after the change of state, in the frame in which the countdown is
// over.
void revvingStep(Thread* thread, Driver* driver) {
    heldStep(thread, driver);
    if (Game().startCountdown > 0) return;
    Driver_EnterDrivingState(thread, driver);
    takeStartBoost(*driver);
}

// Waits for the stateTimer that the caller has set; at 0 the first run already goes on. The kart
// is made visible before the mask takes it, as Kart_EnterCarriedState doesn't do that.
void removedStep(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    count(d.stateTimer);
    if (d.stateTimer > 0) return;
    if (d.kartInstance) d.kartInstance->flags &= ~InstanceFlag::Hidden;
    Kart_UseMask(thread, driver);
}
}  // namespace

// rotation.y is the one input: all yaws are set from it, so a caller who wants another direction
// must set it first. Kart_ShowHeading comes last because it builds the body from the upright
// upVector and the heading set here.
void Kart_StopMotion(Driver& d) {
    d.velocity = d.acceleration = d.carryVelocity = d.pushDistance = {};
    d.ride = d.wallTurn = 0;
    d.externalPush = {};
    d.speed = d.forwardSpeed = d.sideSpeed = d.movePitch = d.turnRate = d.turnApplied = 0;
    d.slideAngle = d.driftAngle = d.spinOffset = d.spinVelocity = d.driftReference = d.leanShown = d.leanCount = 0;
    d.headingYaw = d.moveYaw = d.cameraYaw = d.yawShown = i16(d.rotation.y & 4095);
    d.upVector = d.upShown = d.groundNormal = d.previousNormal = {0, 4096, 0};
    d.airTime = d.squash = d.squashSmooth = d.tiltState = d.tiltFrame = 0;
    d.reserves = 0;
    Kart_ShowHeading(d, d.headingYaw);
}

// Takes a kart out of the battle for good: hidden, silent, without contact or weapon. Since the
// Out row has no steps, whatever still runs, such as looping sounds, has to be ended here.
static void leaveBattle(Thread* thread, Driver& d) {
    Kart_EndDrift(d);
    Kart_StopMotion(d);
    for (u32& loop : d.loopHandles) Sound_StopHandleSlot(&loop);
    Sound_StopEngine(Kart_EngineSoundId(&d));
    thread->flags |= ThreadFlag::NoContact;
    if (d.kartInstance) d.kartInstance->flags |= InstanceFlag::Hidden;
    d.weaponKind = Weapon::None;
    if (Thread* const mask = d.maskObject) Thread_Object<MaskObject>(mask)->timeLeft = 0;
    enter(d, Out);
}

// Undoes the warp pad's effects, if the race doesn't begin after all. The kart may have vanished already.
static void returnFromWarpPad(Driver& d) {
    // Kart_EnterWarpPadState sets only the Contact flag and stops the engine; the instance flags
    // are cleared whether or not they were set since.
    if (d.kartInstance) d.kartInstance->flags &= ~(InstanceFlag::Hidden | InstanceFlag::Reflection);
    d.kartFlags &= ~KartFlag::Contact;
    Sound_StartEngine(Kart_EngineSoundId(&d), Sound_Word(0));
}

// The common way back from other states. The branches look at the state that the kart is leaving,
// so they must all come before `enter` overwrites kartState. A kart that is out of the battle
// never gets to drive.
void Driver_EnterDrivingState(Thread* thread, Driver* driver) {
    constexpr i32 BattleGuard = 2880;
    Driver& d = *driver;
    if (Battle_IsOut(d)) return leaveBattle(thread, d);
    if (d.kartState == KartState::Drifting) Kart_EndDrift(d);
    if (d.kartState == KartState::WarpPad) returnFromWarpPad(d);
    if (d.kartState == KartState::MaskGrabbed) thread->flags &= ~ThreadFlag::NoContact;
    if (d.kartState == KartState::Blasted && (Game().gameMode & GameMode::Battle)) d.invulnerableTicks = BattleGuard;
    // Steering shows the body at slideAngle from the heading and lets that angle shrink, so the
    // sum keeps the picture from jumping. A drift angle of 600 becomes a slide angle of 600 and
    // then returns to 0 in steps.
    d.slideAngle = i16(d.slideAngle + d.driftAngle + d.spinOffset);  // if the spin isn't complete, the body turns back while the kart drives on
    d.driftAngle = d.spinOffset = d.spinVelocity = d.stateTimer = 0;
    Mask_EndTouches(d);
    enter(d, Driving);
}

// Kart_StopMotion clears the boost, so it is saved around the call. The velocity is made from
// moveYaw, which that call has just taken from rotation.y.
void Kart_PointAlongWay(Driver& d, i32 speed) {
    const i32 reserves = d.reserves;
    Kart_StopMotion(d);
    d.reserves = i16(reserves);
    d.speed = d.forwardSpeed = i16(speed);
    d.velocity = Kart_SpeedAnglesToVelocity(speed, d.moveYaw, 0);
}

// For states that show the kart at `driftAngle` from its heading: the body goes on from where a slide or a turn has left it.
static void keepBodyAngle(Driver& d) {
    // The difference is brought into half a turn either way: a body at 100 with the heading at
    // 4000 gives 196, not -3900. The other angles are cleared because yawShown already contains
    // them.
    d.driftAngle = i16(Angle_Signed(d.yawShown - d.headingYaw));
    d.slideAngle = d.driftReference = d.leanShown = d.leanCount = 0;
}

// Only the controls and the turning are cleared, not the velocity. Kart_UpdateHeading then brings
// the kept body angle back to 0.
void Driver_EnterHeldState(Thread*, Driver* driver) {
    Kart_EndDrift(*driver);
    keepBodyAngle(*driver);
    releaseControls(*driver);
    driver->turnRate = 0;  // otherwise the held kart would go on turning
    enter(*driver, Held);
}

void Driver_EnterRevvingState(Thread*, Driver* driver) {
    Kart_StopMotion(*driver);
    releaseControls(*driver);
    enter(*driver, Held);
    // These lines must follow `enter`, which would overwrite them. The pad is read again, unlike
    // in the plain held state, so that gasInput is there for the revs and the start boost.
    driver->kartState = KartState::Revving;
    driver->steps[DriverSlot::Input] = callback<Kart_ReadPad>;
    driver->steps[DriverSlot::StateStep] = callback<revvingStep>;
    driver->steps[DriverSlot::Camera] = callback<Kart_EngineRevving>;
}

void Kart_EnterDriftState(Thread*, Driver* driver) {
    Kart_BeginDrift(*driver);
    enter(*driver, Drifting);
}

void Kart_EnterStandingState(Thread*, Driver* driver) { enter(*driver, Standing); }

void Kart_EnterBumpedState(Thread*, Driver* driver) {
    constexpr i16 BumpTicks = 160;
    constexpr i32 Rebound = 2560;
    Driver& d = *driver;
    Kart_EndDrift(d);
    releaseControls(d);
    keepBodyAngle(d);
    d.stateTimer = BumpTicks;
    d.turnRate = 0;
    const SVec3& away = d.wallNormal;
    // The normal has length 4096, so the kart gets 2560 away from the wall, split over both axes:
    // a part of 2896 adds 2560 * 2896 / 4096 = 1810. It is added to the present velocity, and the
    // height is left alone.
    d.velocity.x += Rebound * away.x / 4096;
    d.velocity.z += Rebound * away.z / 4096;
    enter(d, Bumped);
}

static void loseControl(Driver& d, const StateSteps& steps, i16 spin) {
    Kart_EndDrift(d);
    releaseControls(d);
    keepBodyAngle(d);
    // A body that stands straight gives no side, so the turn decides; with both at 0 the spin is
    // positive. keepBodyAngle must have set driftAngle before.
    const i32 side = d.driftAngle ? d.driftAngle : d.turnRate;
    d.spinVelocity = side < 0 ? i16(-spin) : spin;  // away from straight ahead, since the spin ends when the body comes back there
    enter(d, steps);
}

void Kart_EnterSpinState(Thread*, Driver* driver) {
    constexpr i16 Spin = 300;
    // While effectTimerA runs, the kart gets no spin speed but still loses control and fruit.
    loseControl(*driver, Spinning, driver->effectTimerA > 0 ? i16(0) : Spin);
    VoiceLine_RequestForDriver(ids::VoiceLine::Spins, driver, VoiceLineEveryone);
    Kart_LoseFruit(*driver, SpinCost);
}

void Kart_EnterBlownUpState(Thread*, Driver* driver) {
    constexpr i16 Spin = 420;
    constexpr i32 Rise = 7680;
    Driver& d = *driver;
    loseControl(d, BlownUp, Spin);
    Kart_LoseFruit(d, BlowUpCost);
    // Half the speed along the ground is kept and the upward speed is replaced. Speed and angles
    // are worked out again at the end, so that they match this velocity.
    d.velocity = {d.velocity.x / 2, Rise, d.velocity.z / 2};
    d.groundLatch = 0;
    d.kartFlags = (d.kartFlags | KartFlag::Airborne) & ~KartFlag::OnGround;
    Kart_VelocityToSpeedAngles(d);
}

void Kart_EnterRemovedState(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    Kart_EndDrift(d);
    releaseControls(d);
    Kart_StopMotion(d);
    thread->flags |= ThreadFlag::NoContact;
    if (d.kartInstance) d.kartInstance->flags |= InstanceFlag::Hidden;
    d.respawnLatch = 0;
    Kart_LoseFruit(d, RemovalCost);
    enter(d, Removed);
}

// A kart that is already with the mask pays no fruit again. The test must come before `enter`,
// since the Carried row has the same id.
void Kart_EnterCarriedState(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    if (d.kartState != KartState::MaskGrabbed) Kart_LoseFruit(d, RemovalCost);  // `Kart_EnterRemovedState` has already taken the fruit of a removed kart
    Kart_EndDrift(d);
    releaseControls(d);
    Kart_StopMotion(d);
    thread->flags |= ThreadFlag::NoContact;
    d.respawnLatch = d.maskGasTicks = 0;
    enter(d, Carried);
}

// Only the progress starts anew here; the caller must have chosen Driver::gateIndex.
void Kart_EnterGateState(Thread*, Driver* driver) {
    Kart_EndDrift(*driver);
    releaseControls(*driver);
    driver->navProgress = 0;
    enter(*driver, Gate);
}

void Kart_EnterWarpPadState(Thread*, Driver* driver) {
    Driver& d = *driver;
    // A second call would play the sound again and restart the ring from 0.
    if (d.kartState == KartState::WarpPad) return;
    d.reserves = d.effectTimerA = d.effectTimerB = 0;
    Kart_PlaySound(d, Sound::WarpPadEnter);
    Sound_StopEngine(Kart_EngineSoundId(driver));
    d.kartFlags |= KartFlag::Contact;
    d.ringHeight = d.ringAngle = d.ringSpeed = d.ringProgress = 0;
    releaseControls(d);
    enter(d, Warp);
}

// A fall wins over the timer, so a kart that is thrown off the road goes to the mask and not back
// to driving.
void DriverState_ReturnToDriving(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    countTimers(d);
    count(d.stateTimer);
    if (hasFallen(d)) return Kart_UseMask(thread, driver);
    if (d.stateTimer <= 0) Driver_EnterDrivingState(thread, driver);
}

void Kart_EndInvisibility(Driver& d) {
    d.invisibleTicks = 0;
    if (!d.kartInstance) return;
    // Takes only the blend bits from the saved flags, so other flags that changed while the kart
    // was invisible, such as Hidden, keep their present values.
    d.kartInstance->flags = (d.kartInstance->flags & ~InstanceFlag::BlendMask) | (d.savedInstanceFlags & InstanceFlag::BlendMask);
    d.kartInstance->fade = 0;
    Kart_PlaySound(d, Sound::InvisibleOff);
}
