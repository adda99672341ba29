/*
 * Plays a hint spoken by a flying mask, as a chain of states that advances by one step per call of
 * HintSequence_Step. Hint_Request makes the checks; MaskHint_Start then marks the hint as heard,
 * saves the volumes and sets the first state. Each step function picks its successor, until rest()
 * clears the sequence and lets the kart drive again. The steps share one HintSequence, whose mask
 * pointer may be null: voice and text then go on without a picture. The mask's own thread moves
 * the mouth and ends itself when told to.
 */
#include "game/world/scene/mask_hint.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "core/settings.h"
#include "game/asks/hub_doors.h"
#include "game/engine/cards/progress.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/picture/wrapped_text.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/xa.h"
#include "game/engine/text/game_text.h"
#include "game/engine/transform.h"
#include "game/world/camera/camera_place.h"
#include "game/world/camera/camera_script.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/kart/kart_states.h"
#include "game/world/particle_looks.h"
#include "game/world/weapons/weapon_birth.h"

#include <algorithm>
#include <cstdlib>

using namespace ids;

namespace {
constexpr i32 One = 4096;
constexpr u32 Quick = 1;
constexpr i32 Frames = 90, QuickFrames = 20;

// The values index the table in goOn(), so a new state needs its function at the same position
// there; the static_assert checks the count, not the order.
enum State : i16 { Idle, AwaitStream, AwaitKart, CallMask, FlyIn, Talk, Leave, CameraBack, Rest, StateCount };

bool isQuick(const HintSequence& hint) { return hint.flags & Quick; }
void enterState(Fn<DriverStep> state) {
    if (Driver* const driver = Game().drivers[0]) driver->steps[DriverSlot::EnterState] = state;
}
i32 bitOf(i32 number) { return RewardBit::Hint0 + number; }

struct HintMask {  // mouth: frame of the talking animation; leaves: 1 ends the thread
    i16 mouth, leaves, size;
};

// Update of the mask's thread. The mouth follows the loudness of the voice by at most one
// animation frame per call, so it doesn't jump.
void moveMouth(Thread* thread) {
    constexpr i32 Open = 7, LevelShift = 14;
    HintMask& mask = *Thread_Object<HintMask>(thread);
    if (mask.leaves) {
        thread->flags |= ThreadFlag::Dead;
        return;
    }
    // A peak of 8192 gives 8192 * 7 >> 14 = 3, a peak of 16384 gives 7. The max turns an animation
    // without frames into frame 0.
    const i32 last = std::max(Instance_GetAnimFrameCount(thread->instance, 0) - 1, 0), wanted = Globals().voiceLevelPeak * Open >> LevelShift;
    mask.mouth = i16(std::clamp(Math_StepToward(wanted, mask.mouth, 1), 0, last));
    thread->instance->animFrame = mask.mouth;
}

// life: of the particle, in 1/30 s; the colour has faded out by then
constexpr ParticleEmitterEntry colour(u16 axis, i32 value, i32 life) { return Particle_Axis({axis, value << 8, i16(-(value << 8) / life), 0, 0, 0}); }
constexpr i32 SparkleLife = 24, BurstLife = 30;
using namespace ParticleAxes;
constexpr ParticleEmitterEntry Sparkles[] = {Particle_Life(SparkleLife, GlowingParticle),
                                             Particle_Axis({X, -1024, -384, 0, 2048, 768}),
                                             Particle_Axis({Y, 2048, -128, -24, 8192, 512}),
                                             Particle_Axis({Z, -1024, -384, 0, 2048, 768}),
                                             Particle_Axis({SizeA, 0x1000, -0x60, 0, 0x600, 0}),
                                             colour(Red, 160, SparkleLife),
                                             colour(Green, 140, SparkleLife),
                                             colour(Blue, 60, SparkleLife),
                                             ParticleEnd};
constexpr ParticleEmitterEntry Burst[] = {Particle_Life(BurstLife, GlowingParticle),
                                          Particle_Axis({X, 0, -1536, 0, 0, 3072}),
                                          Particle_Axis({Y, 4096, -1024, -32, 4096, 3072}),
                                          Particle_Axis({Z, 0, -1536, 0, 0, 3072}),
                                          Particle_Axis({SizeA, 0x1000, -0x40, 0, 0x800, 0}),
                                          colour(Red, 160, BurstLife),
                                          colour(Green, 150, BurstLife),
                                          colour(Blue, 110, BurstLife),
                                          ParticleEnd};

void Particle_BurstAtMask(i32 count, const ParticleEmitterEntry* description, i32 share) {
    constexpr i32 Largest = 16383;
    constexpr i8 Before = -5;
    const HintSequence& hint = Hint_Sequence();
    ::IconGroup* const pictures = Game().iconSparkle ? Game().iconSparkle : Game().iconCircle;
    for (i32 i = 0; hint.mask && i < count; ++i) {
        Particle* const particle = Particle_Birth(pictures, description);
        if (!particle) return;
        const LVec3& place = hint.mask->matrix.t;
        particle->axis[X].value += place.x << 8;
        particle->axis[Y].value += place.y << 8;
        particle->axis[Z].value += place.z << 8;
        particle->depthBias = Before;
        // The factor is share + 4096, in 4096ths: share 0 keeps the size, 2048 makes it 1.5 times
        // as large, 4096 doubles it. The 64-bit product can't overflow.
        for (const u16 size : {SizeA, SizeB}) particle->axis[size].value = i32(i64(particle->axis[size].value) * std::min(share + One, Largest) / One);
    }
}

// Sends the camera to a point 300 units from the kart, at half a turn plus 340 (about 30 degrees)
// from its heading. The eye is 150 above the kart, but `way` rises by 110, because the line of
// sight passes through a point 40 above the kart.
void moveCamera() {
    constexpr i32 Aside = 340, Distance = 300, Height = 150, LooksAt = 40, Way = 30, HalfTurn = 2048;
    const Driver& driver = *Game().drivers[0];
    const auto [sine, cosine] = Math_SinCos(driver.headingYaw + HalfTurn + Aside);
    const LVec3 kart = {driver.position.x >> 8, driver.position.y >> 8, driver.position.z >> 8};
    const LVec3 way = {sine * Distance / One, Height - LooksAt, cosine * Distance / One};
    const SVec3 eye = {i16(kart.x + way.x), i16(kart.y + Height), i16(kart.z + way.z)};
    CameraScript_MoveTo(Game().cameras[0], eye, Camera_AnglesAlong(way), frames(Way));
}

// talk() takes an xaState of 0 as the end of the mask's voice, so a track from before the hint has
// to be over first.
void awaitStream(HintSequence& hint) {
    if (!Globals().xaState) hint.state = AwaitKart;
}

// The kart must stand before the camera moves, since moveCamera() works out its goal once, from
// the kart's present place. The wait set here is counted down in talk().
void awaitKart(HintSequence& hint) {
    constexpr i32 Standing = 49, Wait = 60;
    const Driver* const driver = Game().drivers[0];
    if (!driver || std::abs(driver->forwardSpeed) > Standing) return;
    if (!isQuick(hint)) moveCamera();
    hint.wait = frames(Wait);
    hint.state = CallMask;
}

void callMask(HintSequence& hint) {
    if (!isQuick(hint) && !CameraScript_HasArrived(Game().cameras[0])) return;
    Thread* const mask = HintMask_Birth();
    if (!mask && Game().modelTable[Model::HelperMask]) return;  // the mask's model is there, so a pool is empty; the next frame tries again
    hint.mask = mask ? mask->instance.get() : nullptr;
    const Driver& driver = *Game().drivers[0];
    hint.startPosition = {i16(driver.position.x >> 8), i16(driver.position.y >> 8), i16(driver.position.z >> 8)};
    hint.startAngles = driver.rotation;
    hint.elapsed = 0;
    // Reads the start pose and `elapsed`, so these are set first; the mask gets its place in the
    // same step as its birth.
    HintSequence_PlaceMask(0);
    hint.state = FlyIn;
}

// A full flight gets five swooshes, each softer and higher than the last; a quick one gets the
// first alone. `elapsed` grows by one per step, so the exact comparison hits each once.
void playSwoosh(const HintSequence& hint) {
    static constexpr struct {
        i32 frame, mode, volume, pitch;
    } Swooshes[] = {
        {0, SoundRetrigger, 255, 128}, {10, SoundPlain, 215, 138}, {20, SoundRetrigger, 175, 148}, {25, SoundPlain, 135, 158}, {30, SoundRetrigger, 95, 168}};
    for (const auto& swoosh : Swooshes) {
        const bool counts = swoosh.frame == 0 || hint.duration == frames(Frames);
        if (counts && hint.elapsed == frames(swoosh.frame)) Sound_PlayEffect(Sound::HintMaskCome, swoosh.mode, Sound_Word(swoosh.volume, swoosh.pitch));
    }
}

void flyIn(HintSequence& hint) {
    constexpr i32 Trail = 3, Arrival = 24;
    playSwoosh(hint);
    const i32 share = hint.elapsed * One / std::max(hint.duration, 1);
    HintSequence_PlaceMask(share);
    Particle_BurstAtMask(Trail, Sparkles, share);
    Sound_DuckVolumes(share);
    if (hint.elapsed++ < hint.duration) return;
    // Undoes the last increment. After a pause goOn() sends the sequence through this state again,
    // and with 91 of 90 the share would be 4141, past the goal.
    hint.elapsed = hint.duration;
    const ParticlesOfThisFrame always;
    Particle_BurstAtMask(Arrival, Burst, One);
    Xa_PlayTrack(XaCategory::Extra, HintMask_Voice(hint.number));
    hint.state = Talk;
}

bool wantsToGoOn() {
    u32& pressed = Pad_Controllers().pads[0].pressed;
    return pressed & PadBit::Cross;
}

// While `wait` runs, neither the button nor a silent stream ends the talk, which gives the voice
// time to begin.
void talk(HintSequence& hint) {
    HintSequence_PlaceMask(One);
    if (hint.wait > 0) {
        --hint.wait;
        return;
    }
    if (!Globals().xaState || wantsToGoOn()) hint.state = Leave;
}

// Runs once. The burst needs the mask's place, so it comes before the release.
void leave(HintSequence& hint) {
    constexpr i32 Count = 20;
    const ParticlesOfThisFrame always;
    Particle_BurstAtMask(Count, Burst, One);
    Sound_PlayEffect(Sound::HintMaskGo, SoundRetrigger, SoundWordDefault);
    Xa_FadeOut();
    HintMask_Release(hint.mask);
    hint.mask = nullptr;
    if (!isQuick(hint)) CameraScript_Return(Game().cameras[0]);
    hint.state = CameraBack;
}

// Brings the volumes back along with the camera. A quick hint didn't move the camera, so it passes
// in one step and gets its pause in rest() instead.
void awaitCamera(HintSequence& hint) {
    constexpr i32 Wait = 30;
    const RaceCamera& camera = Game().cameras[0];
    Sound_DuckVolumes(CameraScript_Share(camera));
    if (!isQuick(hint) && CameraScript_IsRunning(camera)) return;
    Sound_RestoreVolumes();
    hint.wait = isQuick(hint) ? frames(Wait) : 0;
    hint.state = Rest;
}

void end(HintSequence& hint) {
    hint = {};
    Globals().maskHintActive = 0;
}

void rest(HintSequence& hint) {
    if (--hint.wait > 0) return;
    end(hint);
    Game().gameMode2 &= ~GameMode2::FreezeDoor;
    enterState(callback<Driver_EnterDrivingState>);
}
}  // namespace

bool Hint_WasHeard(i32 number) { return WordBits_Has(Progress_Adventure().rewardBits, bitOf(number)); }

// Drops the request if hints are off, another hint or a load is under way, the game is paused or
// there is no kart. The hint then stays unheard and can be requested again.
void Hint_Request(i32 number, bool quick) {
    const GameGlobals& g = Globals();
    const GameState& game = Game();
    const bool busy = g.maskHintActive || !HintSequence_IsIdle() || g.loadStep != LoadStep::None;
    if (g_settings.skipHints || busy || (game.gameMode & GameMode::AnyPause) || !game.drivers[0]) return;
    MaskHint_Start(number, quick);
}

// Can be called in each frame, as greet() does: a dropped request is simply repeated, and the bit
// stops it once the hint has started.
void Hint_RequestOnce(i32 number) {
    if (!Hint_WasHeard(number)) Hint_Request(number);
}

// Makes none of the checks of Hint_Request(). The bit is set at the start, so a hint that is
// broken off counts as heard.
void MaskHint_Start(i32 number, bool quick) {
    HintSequence& hint = Hint_Sequence();
    WordBits_Set(Progress_Adventure().rewardBits, bitOf(number));
    Globals().maskHintActive = 1;
    hint = {};
    hint.number = i16(number);
    hint.flags = quick ? Quick : 0;
    hint.duration = frames(quick ? QuickFrames : Frames);
    hint.state = AwaitStream;
    // Must come before flyIn() ducks the volumes, or the ducked ones would be saved as the normal
    // ones.
    Sound_SaveVolumes();
    enterState(callback<Driver_EnterHeldState>);
}

static void greet(const GameState& game) {
    constexpr i32 Frame = 60;
    const bool plays = (game.gameMode & GameMode::Hub) && (game.gameMode & GameMode::Adventure) && !(game.gameMode2 & GameMode2::FreezePodium);
    if (plays && game.levelFrameCount >= frames(Frame) && !Globals().activeMenu && !ApHub_Access().seedLoaded) Hint_RequestOnce(Hint::Greeting);
}

static void goOn(HintSequence& hint) {
    const bool isPaused = Game().gameMode & GameMode::AnyPause;
    if (isPaused && hint.state == Talk) hint.state = FlyIn;  // a pause ends the voice, so the mask speaks the hint again afterwards
    if (!Game().drivers[0] || isPaused) return;
    static constexpr void (*Steps[])(HintSequence&) = {nullptr, awaitStream, awaitKart, callMask, flyIn, talk, leave, awaitCamera, rest};
    static_assert(std::size(Steps) == StateCount);
    // The lower bound keeps Idle's null entry from being called, the upper one keeps the index
    // inside the table.
    Steps[std::clamp<i32>(hint.state, AwaitStream, Rest)](hint);
}

void HintSequence_Step() {
    if (!HintSequence_IsIdle()) goOn(Hint_Sequence());
    if (HintSequence_IsIdle()) greet(Game());  // also right after another hint: the map would flash up between the two
}

// Can end the sequence while the volumes are ducked, so it restores them itself. Unlike rest(), it
// leaves the driver's state and FreezeDoor alone.
void HintSequence_Abandon() {
    HintSequence& hint = Hint_Sequence();
    Sound_RestoreVolumes();
    end(hint);
}

// Places the mask between its start pose and a point before the camera, and returns its height, or
// 0 without a mask. The goal comes from the present view, so the mask follows the camera.
i32 HintSequence_PlaceMask(i32 share) {
    constexpr i32 Radius = 50, Narrowing = 20, TurnShift = 3, Right = 70, Up = 4, Away = 270, QuickRight = 0, QuickUp = 30;
    const HintSequence& hint = Hint_Sequence();
    if (!hint.mask) return 0;
    const CameraView& view = Game().viewRecords[0];
    const LVec3 goal = isQuick(hint) ? CameraView_PointBefore(view, QuickRight, QuickUp, Away) : CameraView_PointBefore(view, Right, Up, Away);
    SVec3 centre, angles;
    Pose_Lerp(centre, angles, hint.startPosition, hint.startAngles, {i16(goal.x), i16(goal.y), i16(goal.z)}, {0, view.angles.y, 0}, share);

    // A full share of 4096 shifted by 3 is 32768, eight whole turns, so the mask ends the flight
    // at the angle of the view.
    const i32 left = hint.duration - hint.elapsed, turn = share << TurnShift;
    // The radius stays 50 until the last 20 frames, then shrinks: with 10 left it is 25. It
    // depends on `elapsed`, not on `share`, so callers must keep the two in step.
    const i32 radius = Radius * std::clamp(left, 0, frames(Narrowing)) / frames(Narrowing);
    const auto [sine, cosine] = Math_SinCos(turn);
    const i32 clock = (Globals().frameCounter + Game().frameCount) * perFrame(32);
    const i32 height = centre.y + share * (Math_Sin(clock) / 256) / One;
    Matrix_FromAngles(hint.mask->matrix, {0, i16((angles.y + turn) & 4095), 0});
    hint.mask->matrix.t = {centre.x + radius * sine / One, height, centre.z + radius * cosine / One};
    return height;
}

void HintSequence_DrawText() {
    constexpr i32 Left = 76, Width = 360, Border = 8, Top = HintTextTop + Border / 2, TitleHeight = 18;
    const HintSequence& hint = Hint_Sequence();
    if (hint.state != Talk || Globals().activeMenu || (Game().gameMode & GameMode::AnyPause)) return;
    // Titles and texts alternate: hint 3 has its title at HintTitle0 + 6 and its text at
    // HintTitle0 + 7.
    const i32 title = Text::HintTitle0 + 2 * hint.number;
    Font_DrawString(Text_LookupString(title), Left + Width / 2, Top, Font::Big, TextColour::AlignCentre | TextColour::Orange);
    const i32 height = Font_DrawWrapped(Text_LookupString(title + 1), Left, Top + TitleHeight, Width, Font::Small, TextColour::White);
    Menu_DrawBox({Left - Border, HintTextTop, Width + 2 * Border, i16(height + TitleHeight + Border)}, 0, Game().textOtEntry);
}

// Falls back to the HelperMask model if the driver's own mask isn't loaded. Returns null if the
// instance can't be created.
Thread* HintMask_Birth() {
    const GameState& game = Game();
    const i32 own = Driver_HasHelperMask(0) ? Model::HelperMask : Model::VillainMask;
    const i32 model = game.modelTable[own] ? own : i32(Model::HelperMask);
    Instance* const mask = BirthWithThread(model, "hintmask", ThreadFlag::SmallStack, Bucket::HintMask, callback<moveMouth>, sizeof(HintMask), nullptr);
    if (!mask) return nullptr;
    mask->thread->destroy = callback<Instance_ReleaseWithThread>;
    *Thread_Object<HintMask>(mask->thread) = {0, 0, One};
    return mask->thread;
}

// Just sets a mark; moveMouth() ends the thread at its next update. Null is allowed, since a hint
// may run without a mask.
void HintMask_Release(Instance* mask) {
    if (mask && mask->thread) Thread_Object<HintMask>(mask->thread)->leaves = 1;
}

i32 HintMask_Voice(i32 number) { return number + (Driver_HasHelperMask(0) ? XaExtra::Hint0 : XaExtra::HintVillain); }
