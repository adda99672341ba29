/*
 * Runs a player's kart for one frame in two stages. Kart_DriverStep first settles what doesn't
 * depend on the kart's state: timers, cheats, the roulette, a waiting hit and a request to fire.
 * Then Kart_RunSteps goes through Driver::steps slot by slot.
 */
#include "game/world/kart/driver_step.h"

#include "core/ids/kart.h"
#include "game/asks/checks.h"
#include "game/engine/fixed_math.h"
#include "game/engine/whole_frame.h"
#include "game/world/race/cheats.h"
#include "game/world/weapons/hits.h"
#include "game/world/weapons/weapon_roulette.h"
#include "game/world/weapons/weapon_use.h"

#include <utility>

using namespace ids;

void Kart_DriverStep(Driver& driver) {
    driver.kartFlags &= ~KartFlag::DroppedWeapon;  // this flag lasts for a single frame, in every state of the kart
    driver.prevFlags &= ~KartFlag::DroppedWeapon;
    if (isWholeFrame()) driver.hitShake = i16(Math_StepToward(0, driver.hitShake, 1));
    Cheats_Step(driver);
    Roulette_Update(driver);
    // The kind is cleared before the hit is applied, so a stored hit takes effect once.
    if (const u8 kind = std::exchange(driver.pendingHitKind, u8(0))) Kart_ApplyHit(&driver, kind, driver.pendingHitSource, driver.pendingHitReason);
    if (!(driver.kartFlags & KartFlag::FireRequest)) return;
    driver.kartFlags &= ~KartFlag::FireRequest;
    ItemSanity_NoteWeaponUse(driver, driver.weaponKind);
    const i32 kind = driver.weaponKind;
    const bool shot = kind == Weapon::Bomb || kind == Weapon::Bomb3 || kind == Weapon::Missile3;
    Kart_UseWeapon(&driver, shot ? i32(Weapon::Missile) : kind, 0);
}

void Kart_RunSteps(GameState& game) {
    Kart_ForEachPlayer(game, [](Thread*, Driver* driver) { Kart_DriverStep(*driver); });
    for (int slot = 0; slot < DriverSlotCount; ++slot)
        Kart_ForEachPlayer(game, [&](Thread* thread, Driver* driver) {
            const Fn<DriverStep> step = driver->steps[slot];
            // The entry is cleared before its function runs. So it runs once, and a follower that
            // it stores here is kept for the next frame.
            if (slot == DriverSlot::EnterState) driver->steps[slot] = nullptr;
            if (step) step(thread, driver);
        });
}
