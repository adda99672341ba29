/*
 * A boost is a store of ticks in `reserves` with a speed in `turboSpeed`. Kart_AddTurbo fills the
 * store, chooses the speed, feeds the flame and starts the sound. Kart_UpdateReserves drains the
 * store on the ground, and clears speed, chain and flags once nothing is left. A landing after a
 * long jump goes through Kart_AddTurbo as well, so the same refusals apply to it. The driver holds
 * no pointer to its flame: the flame is found by searching the Turbo bucket for a living thread
 * that points back to the driver.
 */
#include "game/world/kart/kart_turbo.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/asks/kart_limits.h"
#include "game/asks/records.h"
#include "game/asks/traps.h"
#include "game/engine/game_globals.h"
#include "game/engine/rumble.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/world/kart/kart_constants.h"
#include "game/world/kart/kart_effects.h"

#include <cstdlib>

namespace {
using namespace ids;

// The largest i16, because Kart_AddTurbo stores the sum through an i16 cast; a larger sum would
// turn negative and end the boost.
constexpr i32 MostReserves = 0x7FFF;
// BigJump: ticks in the air after which a voice may comment on the jump; the others: values for `fireLevel`
constexpr i32 BigJump = 1152, StrongBoost = 256, StartBoost = 384, BlueBoost = 2048;

struct Payout {
    i32 airTime, fireLevel;
};
// Longest jump first, since the first row that fits is taken: 1000 ticks in the air miss 1440,
// reach 960 and give fire level 128. Less than 640 gives nothing.
constexpr Payout Landings[] = {{1440, 256}, {960, 128}, {640, 0}};
constexpr i32 LandingTurbo = 960;

bool turnsRound(const Driver& d) { return d.speedTarget < 0 && std::abs(d.steerInput) >= 64; }  // a U-turn: the player brakes and steers hard

bool hasFlame(const Driver& d) { return d.kartState != KartState::Spinning && d.kartState != KartState::MaskGrabbed && d.kartState != KartState::Blasted; }

// Dead threads are passed over, so a boost that comes while an old flame is being removed gets a
// new one.
TurboFlame* flameOf(const Driver& d) {
    for (Thread* thread = Game().threadBuckets[Bucket::Turbo].first; thread; thread = thread->sibling) {
        TurboFlame* const flame = Thread_Object<TurboFlame>(thread);
        if (!(thread->flags & ThreadFlag::Dead) && flame && flame->driver.get() == &d) return flame;
    }
    return nullptr;
}

// Installed as the thread's `destroy`. The loop handle belongs to the driver and outlives the
// flame, so the sound has to be stopped here.
void releaseFlames(Thread* thread) {
    const TurboFlame& flame = *Thread_Object<TurboFlame>(thread);
    Sound_StopHandleSlot(&flame.driver->loopHandles[KartLoop::Flame]);
    if (Instance* const second = flame.second) Instance_Release(second);
    if (thread->instance) Instance_Release(thread->instance);
}

TurboFlame* birthFlame(Driver& d) {
    constexpr i32 Delay = 32;
    Instance* const first =
        BirthWithThread(Model::TurboFlame0, "turbo1", ThreadFlag::SmallStack, Bucket::Turbo, callback<Turbo_UpdateFlame>, sizeof(TurboFlame), nullptr);
    if (!first) return nullptr;
    TurboFlame* const flame = Thread_Object<TurboFlame>(first->thread);
    *flame = {};
    first->thread->destroy = callback<releaseFlames>;
    flame->driver = &d;
    flame->startDelay = Delay;
    // May be null when no instance is left. The boost then shows one flame, and code that uses
    // `second` has to check it.
    flame->second = Birth3D(Game().modelTable[Model::TurboFlame0], "turbo2", first->thread);
    if (!flame->second) ApLog_Print("[AP POOL] Turbo second flame birth NULL (crash averted)\n");
    // Both flames stay hidden until Turbo_UpdateFlame has counted `startDelay` down.
    first->flags |= InstanceFlag::Hidden;
    if (flame->second) flame->second->flags |= InstanceFlag::Hidden;
    return flame;
}

void feedFlame(Driver& d, i32 ticks, i32 fireLevel) {
    if (!hasFlame(d) || !d.kartInstance || !Game().modelTable[Model::TurboFlame0]) return;
    TurboFlame* flame = flameOf(d);
    if (!flame) flame = birthFlame(d);
    if (!flame) return;
    // Size runs from 4 to 8: fire level 0 gives 4, 128 gives 6, and 256 or more gives 8. A weaker
    // boost never shrinks a flame that already burns.
    flame->size = i16(std::max<i32>(flame->size, std::min(4 + fireLevel / 64, 8)));
    // 960 ticks become 30 steps of `holdTimer`, which falls by one in each whole frame.
    flame->holdTimer = i16(std::max<i32>(flame->holdTimer, ticks / 32));
}

// A new boost is at least as fast as the boost that still runs. With the setting `nfBlueFire`, also as fast as a blue fire that has just ended.
i32 speedWith(const Driver& d, i32 fireLevel) {
    // Looks at `boostSpeed` because Kart_UpdateReserves sets `turboSpeed` to 0 when the reserves
    // run out.
    const bool wasBlue = Kart_TakesOption(d, g_settings.nfBlueFire) && d.boostSpeed > Kart_TurboSpeed(StartBoost);
    const i32 kept = wasBlue ? Kart_TurboSpeed(BlueBoost) : 0;
    return std::max({d.reserves > 0 ? i32(d.turboSpeed) : 0, kept, Kart_TurboSpeed(fireLevel)});
}
}  // namespace

bool Kart_IsHuman(const Driver& d) { return !(d.kartFlags & KartFlag::ComputerDriven); }

bool Kart_TakesOption(const Driver& d, bool setting) { return setting && Kart_IsHuman(d) && !(Game().gameMode & GameMode::TimeTrial); }

i32 Kart_FireLevel(const Driver& d) {
    if (d.reserves <= 0) return 0;
    // Without the setting or the capability, a boost of this speed falls through to the next line
    // and counts as strong.
    if (d.turboSpeed >= Kart_TurboSpeed(BlueBoost) && (g_settings.blueFire || ApCap_HasBlueFireBoost(d))) return HighestFireLevel;
    return d.turboSpeed >= Kart_TurboSpeed(StrongBoost) ? 2 : 1;
}

u32 Kart_SoundWord(const Driver& d, i32 volume, i32 pitch, i32 balance) {
    // Players' karts are heard at the given volume and balance; for other karts the place of the
    // instance decides.
    if (d.driverId < Game().playerCount || !d.kartInstance) return Sound_Word(volume, pitch, balance, d.kartFlags & KartFlag::Echo);
    return Sound_WordAtInstance(*d.kartInstance, volume, pitch);
}

void Kart_PlaySound(const Driver& d, i32 id) {
    if (const u32 word = Kart_SoundWord(d, 255)) Sound_PlayEffect(id, SoundRetrigger, word);
}

void Kart_AddTurbo(Driver* driver, i32 ticks, u32 flags, i32 fireLevel) {
    Driver& d = *driver;
    if (ApTrap_Bends(d, Trap::BoostBlocker)) return;
    if (Kart_IsHuman(d) && d.driverId == 0 && !ApCap_ApplyBoost(d, ticks, fireLevel, flags)) return;
    const i32 before = d.reserves;
    const bool runs = before > 0;
    // Has to come before `reserves` is raised: speedWith counts the old speed only while the old
    // reserves are above 0.
    d.turboSpeed = i16(speedWith(d, fireLevel));
    // With 300 ticks left, a boost of 960 makes 1260, or 960 with UpToAmount or AtLeast. Reserves
    // below 0 count as 0, so they take nothing from the new boost.
    const i32 after = flags & (TurboFlag::UpToAmount | TurboFlag::AtLeast) ? std::max(before, ticks) : std::max(before, 0) + ticks;
    d.reserves = i16(std::min(after, MostReserves));
    // The chain starts at 1 for a boost from nothing and stops at 255, the most a u8 holds.
    if (!runs || !(flags & TurboFlag::Ground)) d.turboChain = u8(runs ? std::min(d.turboChain + 1, 255) : 1);
    d.kartFlags |= KartFlag::Turbo | (flags & TurboFlag::Pad ? KartFlag::PadTurbo : 0);
    feedFlame(d, ticks, fireLevel);
    // Comes after the refusals above, so only boosts that were really given are recorded.
    if (&d == Game().drivers[0].get()) Ghost_RecordEvent(ticks, flags, fireLevel);
    if (!runs || !(flags & TurboFlag::Ground)) Kart_HitReaction(&d, std::min(fireLevel, 255));
    Pad_SetRumbleA(d, 8, 0);
}

void Kart_HitReaction(Driver* driver, i32 strength) {
    constexpr i32 Pause = 240;
    if (driver->turboSoundCooldown > 0) return;
    struct Band {
        i32 below, volume, pitch;
    };
    // The last bound is above every strength, so the search always ends. Fire level 64 gets the
    // middle band; 128 already gets the last one, which also asks for the voice.
    static constexpr Band Bands[] = {{64, 0x80, 0x94}, {128, 0xC0, 0x80}, {0x7FFFFFFF, 0xFF, 0x6C}};
    const Band* band = Bands;
    while (strength >= band->below) ++band;
    if (Kart_IsHuman(*driver)) {
        Sound_PlayEffect(Sound::TurboBoost, SoundRetrigger, Sound_Word(band->volume, band->pitch, 128, driver->kartFlags & KartFlag::Echo));
        if (band == &Bands[2]) VoiceLine_RequestForDriver(ids::VoiceLine::StrongBoost, driver, VoiceLineEveryone);
    }
    // Set for computer karts too, although they play nothing here.
    driver->turboSoundCooldown = Pause;
}

void Kart_UpdateReserves(Driver* driver) {
    Driver& d = *driver;
    const i32 ticks = Game().frameTicks;
    // In the air the reserves are neither drained nor cleared; only the air time grows.
    if (d.kartFlags & KartFlag::Airborne) {
        const i32 before = d.airTime;
        d.airTime = i16(std::min(before + ticks, LongestAirTime));
        // True only in the frame that crosses the limit, for example from 1130 to 1162, so a jump
        // asks for the voice once.
        if (before <= BigJump && d.airTime > BigJump) VoiceLine_RequestForDriver(ids::VoiceLine::BigJump, &d, VoiceLineEveryone);
        return;
    }
    if (d.airTime > 0) {
        const i32 time = d.airTime;
        // Cleared before the payout, so a landing counts once even when the kart's state rules out
        // a boost.
        d.airTime = 0;
        for (const Payout& landing : Landings)
            if (time >= landing.airTime && (d.kartState == KartState::Driving || d.kartState == KartState::Drifting)) {
                Kart_AddTurbo(&d, LandingTurbo, 0, landing.fireLevel);
                return;
            }
    }
    // Reserves below 0 climb back and stop at 0: 20 ticks less a frame of 32 leave -12, and the
    // next frame makes that 0. A U-turn with `nfUturn` stops the drain of a running boost.
    if (d.reserves < 0)
        d.reserves = i16(std::min(d.reserves + ticks, 0));
    else if (d.reserves && !(turnsRound(d) && Kart_TakesOption(d, g_settings.nfUturn)))
        d.reserves = i16(d.reserves - ticks);  // may end below 0; if the kart moves sideways then, the tyres skid for one frame
    if (d.reserves > 0) return;
    d.turboSpeed = d.turboChain = 0;
    d.kartFlags &= ~(KartFlag::Turbo | KartFlag::PadTurbo);
}
