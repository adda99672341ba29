/*
 * Turns the use of a weapon into a call of the function that does its work, through a table
 * indexed by the weapon kind. The small functions in between settle the direction, from launch
 * flags and the player's stick, and start effects that last by setting tick counters in the
 * Driver. The driver is known as currentShooter for exactly as long as that call takes.
 */
#include "game/world/weapons/weapon_use.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/table.h"
#include "game/asks/checks.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/kart/kart_input.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/dropped_weapon.h"
#include "game/world/weapons/hits.h"
#include "game/world/weapons/mask.h"
#include "game/world/weapons/moving_explosive.h"
#include "game/world/weapons/shield.h"
#include "game/world/weapons/warp_ball.h"
#include "game/world/weapons/weapon_birth.h"

using namespace ids;

namespace {
// Juiced lasts half as long again as Usual, and both fit the i16 of clockTicks.
constexpr i32 Usual = 7680, Juiced = 11520;  // how long the clock, invisibility and the super engine last, in ticks

i32 duration(const Driver& d) { return Kart_IsJuiced(d) ? Juiced : Usual; }

// True: the player holds up, on the D-pad or with the stick.
bool pointsAhead(const Driver& d) { return Kart_IsHuman(d) && Kart_Pad(d).vertical < 32; }
// Together with pointsAhead this leaves 32 to 224 as a middle zone that counts as neither
// direction.
bool pointsBack(const Driver& d) { return Kart_IsHuman(d) && Kart_Pad(d).vertical > 224; }

void useTurbo(Driver& d, u32) { Kart_AddTurbo(&d, 2400, TurboFlag::UpToAmount | TurboFlag::Pad, Kart_IsJuiced(d) ? 256 : 128); }

void useShot(Driver& d, u32 flags) {
    // Looks at the weapon the kart holds, not at the kind passed to Kart_UseWeapon, so weaponKind
    // must be right before this is called.
    const bool missile = d.weaponKind == Weapon::Missile || d.weaponKind == Weapon::Missile3;
    MovingExplosive_Fire(d, missile, (flags & LaunchFlag::Backward) || pointsBack(d));
}

// Unlike a potion, a crate goes ahead only by the flag; the stick has no say here.
void useCrate(Driver& d, u32 flags) { Kart_DropCrate(d, flags & LaunchFlag::Forward); }
void usePotion(Driver& d, u32 flags) { Kart_DropPotion(d, (flags & LaunchFlag::Forward) || pointsAhead(d)); }
void useShield(Driver& d, u32) { Shield_Use(d); }

void useMask(Driver& d, u32) {
    const GameState& game = Game();
    if (game.overlayIndex == Overlay::Race && !(game.gameMode & GameMode::Hub)) Kart_BirthMaskWeapon(&d, true);
}

void useClock(Driver& user, u32) {
    constexpr i16 Flash = 4, OwnFrames = 30;
    ++user.clocksUsed;
    Sound_PlayEffectDefault(Sound::Clock, SoundRetrigger);
    if (Kart_IsHuman(user)) VoiceLine_RequestForDriver(ids::VoiceLine::UsesClock, &user, VoiceLineEveryone);
    for (Driver* const driver : Game().drivers) {
        if (!driver) continue;
        // Every driver gets the flash, the user included. Only a rival whose hit is accepted gets
        // clockTicks, and their length depends on whether the user is juiced, not the victim.
        driver->clockFlash = i16(frames(Flash));
        if (driver == &user)
            driver->clockUseFrames = i16(frames(OwnFrames));
        else if (Kart_ApplyHit(driver, HitKind::SpinOut, nullptr, HitReason::Other))
            driver->clockTicks = i16(duration(user));
    }
}

void useWarpBall(Driver& d, u32 flags) {
    if (WarpBall_CanRun()) return WarpBall_Launch(d);
    Game().gameMode &= ~GameMode::WarpBallOut;
    // Without this useShot would find the warp ball as the held weapon and fire a bomb.
    d.weaponKind = Weapon::Missile;
    useShot(d, flags);
}

void useInvisibility(Driver& d, u32) {
    // A second use while invisible only renews the time. Saving the flags again would store the
    // transparent ones as the look to go back to.
    if (!d.invisibleTicks && d.kartInstance) {
        d.savedInstanceFlags = d.kartInstance->flags;
        // The old blend bits are cleared first, since they would otherwise mix with the new value.
        d.kartInstance->flags = (d.kartInstance->flags & ~InstanceFlag::BlendMask) | SeeThrough;
        Kart_PlaySound(d, Sound::InvisibleOn);
    }
    d.invisibleTicks = duration(d);
}

void useSuperEngine(Driver& d, u32) { d.superEngineTicks = duration(d); }

using Use = void(Driver&, u32);
// The position in the list is the weapon kind, and nullptr marks kinds that can't be used. The
// assertion below catches a wrong length or a shifted warp ball, but not two swapped neighbours.
constexpr auto Uses = Table_Of<Use*>(
    {useTurbo, nullptr, useShot, useCrate, usePotion, nullptr, useShield, useMask, useClock, useWarpBall, nullptr, nullptr, useInvisibility, useSuperEngine});
static_assert(std::size(Uses) == WeaponKindsBattle && Uses[Weapon::WarpBall] == useWarpBall);
}  // namespace

void Kart_UseWeapon(Driver* kart, i32 kind, u32 launchFlags) {
    NavRec_CountPlayerHit(kart, kind);
    // The cast makes a negative kind a huge number, so one comparison covers both ends. The use
    // has already been counted by then, even if nothing is fired.
    if (u32(kind) >= std::size(Uses) || !Uses[kind] || !kart->kartInstance) return;
    Game().race.currentShooter = kart;
    Uses[kind](*kart, launchFlags);
    Game().race.currentShooter = nullptr;
}
