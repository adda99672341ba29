// Boosts, and small functions about the sounds and settings of karts. A boost fills the kart's reserves, which count in ticks. While these last, the kart has
// more speed and a stronger engine.
#pragma once
#include "game/engine/driver.h"

namespace TurboFlag {                    // for Kart_AddTurbo; without UpToAmount and AtLeast, the new ticks are added to those that are left
inline constexpr u32 UpToAmount = 0x01;  // lower reserves rise to `ticks`; nothing is added to higher ones
inline constexpr u32 Ground = 0x04;      // given again in each frame, as by a turbo pad; counts and sounds as one boost
inline constexpr u32 Pad = 0x08;         // for the turbo weapon, not for turbo pads; only sets KartFlag::PadTurbo, which nothing tests
inline constexpr u32 AtLeast = 0x10;     // like UpToAmount; together with Ground: the boost doesn't come from a turbo pad
}  // namespace TurboFlag

struct Boost {
    i32 ticks, fireLevel;
};
inline constexpr Boost PadBoost{960, 256}, SuperPadBoost{120, 2048};

// ticks; for karts that players drive, Driver::airTime counts no further, and a kart that flies so long may be put back on the track
inline constexpr i32 LongestAirTime = 2400;

void Kart_AddTurbo(Driver* driver, i32 ticks, u32 flags, i32 fireLevel);
void Kart_UpdateReserves(Driver* driver);  // once a frame: counts down the ticks of boost that are left, and gives a boost for the landing after a long jump
// plays the sound of a player's new boost, and has nothing to do with hits. strength: fire level of Kart_AddTurbo, at most 255
void Kart_HitReaction(Driver* driver, i32 strength);
void Kart_PlaySound(const Driver& driver, i32 id);
// Returns volume, pitch and balance as one word for Sound_PlayEffect. For a rival, the distance lowers the volume, and the rival's side decides the balance. 0:
// no player can hear the rival.
u32 Kart_SoundWord(const Driver& driver, i32 volume, i32 pitch = 128, i32 balance = 128);
bool Kart_IsHuman(const Driver& driver);
// true: the option `setting` is on and counts for this kart. Options never count for computer-driven karts or in time trials
bool Kart_TakesOption(const Driver& driver, bool setting);

inline constexpr i32 HighestFireLevel = 3;
i32 Kart_FireLevel(const Driver& driver);  // strength of the running boost: 0 none, 1 weak, 2 strong, 3 blue fire

struct TurboFlame {  // object of the thread that shows a boost's two flames; the thread's instance is the first flame
    Ptr<Instance> second;
    Ptr<Driver> driver;
    i16 step, size, holdTimer, startDelay, soundStep;
};
void Turbo_UpdateFlame(Thread* thread);
