// Revving the engine on the start line, for a boost when the lights turn green.
#include "core/ids/kart.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/sound.h"

#include <algorithm>
#include <cstdlib>

using namespace ids;

enum RevPhase : u8 { Falling, Boosting, Rising };
enum RevFlag : u8 { GasHeld = 1, TooHigh = 2 };
enum RevDisplay : u8 { Low, Good, Blocked };
// in ticks; Cooldown: time after the gas was released in which gas has no effect; LongestHold: time at the highest revs after which the revs fall to 0
static constexpr i16 Cooldown = 256, LongestHold = 192;
static constexpr u16 Block = 192;

static i32 rangeOf(const Driver& kart) { return std::max<i32>(kart.stats.speedHigh - kart.stats.speedLow, 3); }

static i32 fallOf(i32 level, bool tooHigh) {
    // at 30 frames a second, a level between 512 and `half` halves in each frame, and a higher level falls by `fast`
    const i32 half = tooHigh ? 6002 : 2002, fast = tooHigh ? 3000 : 1000;
    return perFrame(level < 512 ? 256 : level < half ? level / 2 : fast);
}

static void fall(Driver& kart, i32 full, i32 range) {
    kart.revHold = 0;
    if (kart.revPhase == Rising) {
        kart.revCooldown = Cooldown;
        kart.revPhase = full < kart.revLevel ? Boosting : Falling;
    }
    if (kart.revPhase == Boosting && kart.revLevel < full) {
        kart.revPhase = Falling;
        kart.revTarget = Math_StepToward(full + range, kart.revTarget, perFrame(range / 3 + 3));
    }
    if (kart.revLevel <= 0) {
        kart.revFlags &= u8(~TooHigh);
        kart.revTarget = full + range / 3;
    } else {
        kart.revLevel = std::max(kart.revLevel - fallOf(kart.revLevel, kart.revFlags & TooHigh), 0);
        if (!kart.revLevel) kart.revBlock = Block;
    }
    if (kart.gasInput <= 0) kart.revFlags &= u8(~GasHeld);
}

static void rise(Driver& kart, i32 full, i32 range) {
    kart.revTarget = std::max(kart.revTarget, full + range / 3);  // 0 if the gas has been held since before the race
    kart.revLevel = Math_StepToward(kart.revTarget, kart.revLevel, perFrame(std::clamp(std::abs(kart.revLevel - kart.revTarget) / 2, 256, 5000)));
    kart.revPhase = Rising;
    kart.revHold = kart.revLevel < kart.revTarget ? i16(0) : i16(kart.revHold + Game().frameTicks);
    if (kart.revHold <= LongestHold) return;
    kart.revPhase = Falling;
    kart.revFlags |= GasHeld | TooHigh;
    Sound_PlayEffectEcho(Sound::OverRev, SoundRetrigger, kart.kartFlags & KartFlag::Echo);
}

static i32 gaugeOf(const Driver& kart, i32 full, i32 range) {
    const i32 low = kart.stats.slideChargeMax * 32, best = kart.stats.slideSweetSpot * 32;
    if (kart.revLevel < full) return Math_InterpolateClamped(kart.revLevel, 0, full, low, best);
    return Math_InterpolateClamped(kart.revLevel, full, full + range, best, 1);
}

static void show(Driver& kart, i32 full, i32 range) {
    kart.revDisplayMode = kart.revBlock || kart.revFlags & TooHigh ? Blocked : kart.revLevel >= full ? Good : Low;
    kart.slideCharge = i16(gaugeOf(kart, full, range));
    kart.bodyBounce = i16(std::max(i16(kart.revLevel) >> 6, 0));
    if (!kart.kartInstance) return;
    i16(&scale)[3] = kart.kartInstance->scale;
    scale[0] = scale[2] = i16(NeutralScale + kart.bodyBounce * 6 / 10);
    scale[1] = i16(NeutralScale - kart.bodyBounce);
}

void Kart_EngineRevving(Thread*, Driver* kart) {
    const i32 full = Kart_FullSpeed(*kart), range = rangeOf(*kart), ticks = Game().frameTicks;
    if (kart->gasInput <= 0 || kart->revCooldown > 0 || kart->revFlags & (GasHeld | TooHigh))
        fall(*kart, full, range);
    else
        rise(*kart, full, range);
    kart->revCooldown = i16(std::max(kart->revCooldown - ticks, 0));
    kart->revBlock = u16(std::max(kart->revBlock - ticks, 0));
    show(*kart, full, range);
}
