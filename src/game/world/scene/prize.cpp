/*
 * Moves the prize from its place over the winner to its counter on the screen, through three
 * updates of one thread. Prize_UpdateHover circles until `taken` is set, Prize_UpdatePulse swells
 * and shrinks the prize before the camera, and Prize_UpdateFinish flies it off, frees the hub and
 * may request a hint. The Prize in the thread's object carries the state from one update to the
 * next, and each update acts on whole frames alone.
 */
#include "game/world/scene/prize.h"

#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "game/engine/cards/progress.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "game/engine/transform.h"
#include "game/engine/whole_frame.h"
#include "game/world/scene/mask_hint.h"

#include <algorithm>
#include <cstdlib>

using namespace ids;

namespace {
constexpr i32 One = 4096;

void setScale(Instance& instance, i32 scale) { std::fill(std::begin(instance.scale), std::end(instance.scale), i16(scale)); }

void spin(Thread* thread) {
    constexpr i32 Turn = 100, Swing = 63, HalfSwing = 2048;
    Prize& prize = *Thread_Object<Prize>(thread);
    prize.angles.y = i16((prize.angles.y + Turn) & 0xFFF);
    Matrix_FromAngles(thread->instance->matrix, prize.angles);
    if (!(thread->instance->flags & InstanceFlag::BlendIcon)) return;
    prize.phase = i16((prize.phase + Swing) & 0xFFF);
    // Falls from 2048 to 0 and rises again as the phase runs round, so the light swings back and
    // forth without a jump when the phase wraps from 4095 to 0.
    const i32 share = std::abs(prize.phase - HalfSwing);
    const auto between = [&](int axis) { return prize.wobble[0][axis] + (prize.wobble[1][axis] - prize.wobble[0][axis]) * share / HalfSwing; };
    const i32 pitch = between(0), yaw = between(1);
    const SVec3 light = {i16(Math_Sin(yaw) * Math_Cos(pitch) / One), i16(Math_Sin(pitch)), i16(Math_Cos(yaw) * Math_Cos(pitch) / One)};
    Instance_SetFixedLight(thread->instance, prize.angles, light);
}

void take(Thread* thread) {
    constexpr i16 FlightFrames = 15;
    constexpr i8 InFront = -128;
    Prize& prize = *Thread_Object<Prize>(thread);
    Instance& instance = *thread->instance;
    prize.framesLeft = prize.frames = FlightFrames;
    prize.pulses = 0;
    instance.otBiasNear = instance.otBiasFar = InFront;
    setScale(instance, One);
    // From here on matrix.t counts from the view, not the world, so the place is set anew: in the
    // middle, `depth` away.
    instance.flags |= InstanceFlag::ViewRelative;
    instance.matrix.t = {0, 0, prize.depth};
    instance.views()[0].view = &Game().hudView;
    Sound_StopById(Sound::PrizeLoop2);
    Sound_StopById(Sound::PrizeLoop1);
    Sound_PlayEffectDefault(Sound::PrizeTaken, SoundPlain);
    Thread_SwitchUpdate(thread, callback<Prize_UpdatePulse>);
}
}  // namespace

void Prize_UpdateHover(Thread* thread) {
    constexpr i32 Fall = 20;
    if (!isWholeFrame()) return;
    Prize& prize = *Thread_Object<Prize>(thread);
    if (!prize.started) return;
    Instance& instance = *thread->instance;
    if (thread->modelIndex != Model::HudSize) instance.flags &= ~InstanceFlag::Hidden;
    prize.lift = i16(Math_StepToward(0, prize.lift, Fall));
    prize.bob = i16(Math_StepToward(0, prize.bob, 1));
    const i32 yaw = prize.angles.y;
    spin(thread);
    instance.matrix.t = {prize.base.x + Math_Sin(yaw) * prize.bob / One, prize.base.y + prize.lift, prize.base.z + Math_Cos(yaw) * prize.bob / One};
    // Has to come last: take() replaces the world position written above with one relative to the
    // view.
    if (prize.taken) take(thread);
}

// Even pulses grow, odd ones shrink back to 4096. Pulse 0 adds 800 a step and ends at 8896, above
// its limit of 8842; pulse 2 adds 1600 and ends at 10496. Pulse 4 ends large, at 13696, and the
// finish shrinks it.
void Prize_UpdatePulse(Thread* thread) {
    constexpr i32 LastPulse = 4;
    if (!isWholeFrame()) return;
    Prize& prize = *Thread_Object<Prize>(thread);
    if (prize.pulses > LastPulse) return Thread_SwitchUpdate(thread, callback<Prize_UpdateFinish>);
    const i32 count = prize.pulses, growing = !(count & 1), scale = thread->instance->scale[0] + (growing ? 400 * count + 800 : -800);
    if (growing ? scale > 650 * count + 8842 : scale <= One) ++prize.pulses;
    setScale(*thread->instance, scale);
    spin(thread);
}

void Prize_UpdateFinish(Thread* thread) {
    constexpr i32 Shrink = 1200, Smallest = 5296, Largest = 33967, Distance = 256;
    if (!isWholeFrame()) return;
    Prize& prize = *Thread_Object<Prize>(thread);
    Instance& instance = *thread->instance;
    if (--prize.framesLeft > 0) {
        const i32 done = prize.frames - prize.framesLeft, whole = std::max<i32>(prize.frames, 1);
        // For the trophy, 512 * (406 - 256) / 256 = 300 is the whole way; after 7 of 15 frames it
        // has gone 140.
        instance.matrix.t.x = prize.depth * (prize.targetX - 256) / Distance * done / whole;
        instance.matrix.t.y = prize.depth * (prize.targetY - 108) / Distance * done / whole;
        const i32 scale = instance.scale[0];
        // Smallest is One + Shrink, so no step takes the size below 4096.
        setScale(instance, scale >= Smallest && scale <= Largest ? scale - Shrink : One);
        return spin(thread);
    }
    Prize_FreeHub();
    if (const i32 hint = Prize_NextHint(Progress_Adventure().rewardBits[4]); hint >= 0) Hint_Request(hint);
    Sound_PlayEffectDefault(Sound::Reward, SoundPlain);
    thread->flags |= ThreadFlag::Dead;
}

void Prize_FreeHub() { Game().gameMode2 &= ~(GameMode2::FreezePodium | GameMode2::AwardRelic | GameMode2::AwardKey | GameMode2::AwardTrophy); }

// Gives the first unheard hint in a fixed order, so each call names one hint at most. `heard` must
// be the word that starts at reward bit 128, which is word 4 of 32 bits.
i32 Prize_NextHint(u32 heard) {
    constexpr u32 Bit0 = 128;  // `heard` begins with the reward bit of this number
    const auto knows = [heard](i32 hint) { return (heard >> (u32(RewardBit::Hint0 + hint) - Bit0) & 1) != 0; };
    if (!knows(Hint::Prize24)) return Hint::Prize24;
    if (!knows(Hint::Prize22)) return Hint::Prize22;
    if (!knows(Hint::Prize23)) return Hint::Prize23;
    if (!knows(Hint::Prize14)) return Hint::Prize14;
    if (!knows(Hint::Prize15)) return Hint::Prize15;
    if (!knows(Hint::Prize16)) return Hint::Prize16;
    return knows(Hint::Prize17) ? -1 : i32(Hint::Prize17);
}
