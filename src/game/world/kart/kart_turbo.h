// Boosts. While its reserves last, a kart has more speed and a stronger engine; every boost fills them up.
#pragma once
#include "game/engine/driver.h"

namespace TurboFlag {                    // of Kart_AddTurbo
inline constexpr u32 UpToAmount = 0x01;  // fills the reserves up to the amount, instead of adding it
inline constexpr u32 Ground = 0x04;      // from a pad on the track: it goes on while the kart is on it
inline constexpr u32 Pad = 0x08;         // KartFlag::PadTurbo
inline constexpr u32 AtLeast = 0x10;     // fills up negative reserves, too
}  // namespace TurboFlag

struct Boost {
    i32 ticks, fireLevel;
};
inline constexpr Boost PadBoost{960, 256}, SuperPadBoost{120, 2048};

inline constexpr i32 LongestAirTime = 2400;  // that counts

void Kart_AddTurbo(Driver* driver, i32 ticks, u32 flags, i32 fireLevel);
void Kart_UpdateReserves(Driver* driver);             // once a frame: they run down, and long jumps pay out
void Kart_HitReaction(Driver* driver, i32 strength);  // what a boost sounds like, by its fire level
void Kart_PlaySound(const Driver& driver, i32 id);
u32 Kart_SoundWord(const Driver& driver, i32 volume, i32 pitch = 128, i32 balance = 128);  // a rival's comes from where he is; 0 out of earshot
bool Kart_IsHuman(const Driver& driver);
bool Kart_TakesOption(const Driver& driver, bool setting);  // one that makes boosts easier: for players, and in no time trial

inline constexpr i32 HighestFireLevel = 3;
i32 Kart_FireLevel(const Driver& driver);  // of its boost; the highest only with the option or the items for blue fire, 0 without a boost

struct TurboFlame {  // object of a flame's thread; the thread's instance is the flame on the left
    Ptr<Instance> second;
    Ptr<Driver> driver;
    i16 step, size, holdTimer, startDelay, soundStep;
};
void Turbo_UpdateFlame(Thread* thread);
