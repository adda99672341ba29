// Boosts, and small functions about the sounds and settings of karts.
#pragma once
#include "game/engine/driver.h"

namespace TurboFlag {                    // for `Kart_AddTurbo`; without UpToAmount and AtLeast, ticks are added to those that are left
inline constexpr u32 UpToAmount = 0x01;  // lower reserves rise to `ticks`; nothing is added to higher ones
inline constexpr u32 Ground = 0x04;      // as from a turbo pad: while another boost runs, this one doesn't count as a new boost
inline constexpr u32 Pad = 0x08;         // for the turbo weapon, not for turbo pads
inline constexpr u32 AtLeast = 0x10;     // like UpToAmount
}  // namespace TurboFlag

struct Boost {
    i32 ticks, fireLevel;
};
inline constexpr Boost PadBoost{960, 256}, SuperPadBoost{120, 2048};

// in ticks; for players' karts, Driver::airTime counts no further
inline constexpr i32 LongestAirTime = 2400;

void Kart_AddTurbo(Driver* driver, i32 ticks, u32 flags, i32 fireLevel);
void Kart_UpdateReserves(Driver* driver);  // once a frame: updates the boost that is left, and gives a boost for the landing after a long jump
// the sound of a new boost, despite the name; strength: fire level, at most 255
void Kart_HitReaction(Driver* driver, i32 strength);
void Kart_PlaySound(const Driver& driver, i32 id);
// Volume, pitch and balance for `Sound_PlayEffect`. 0: no player can hear the kart.
u32 Kart_SoundWord(const Driver& driver, i32 volume, i32 pitch = 128, i32 balance = 128);
bool Kart_IsHuman(const Driver& driver);
// options don't count for computer karts and in time trials
bool Kart_TakesOption(const Driver& driver, bool setting);

inline constexpr i32 HighestFireLevel = 3;
i32 Kart_FireLevel(const Driver& driver);  // 0 no boost, 1 weak, 2 strong, 3 blue fire

struct TurboFlame {  // the thread's instance is the first flame
    Ptr<Instance> second;
    Ptr<Driver> driver;
    i16 step, size, holdTimer, startDelay, soundStep;
};
void Turbo_UpdateFlame(Thread* thread);
