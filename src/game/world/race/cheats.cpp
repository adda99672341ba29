/*
 * Turns the cheat bits in GameState::gameMode2 into effects on karts and ground. Cheats_IsOn
 * decides for each effect whether its bit counts in the current mode. Cheats_Step tops up weapon,
 * fruit and timers again in each frame, so an effect simply runs out once its cheat no longer
 * applies.
 */
#include "game/world/race/cheats.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "game/asks/recording.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/weapons/weapon_use.h"

using namespace ids;

namespace {
constexpr u32 NotInAdventures =
    GameMode2::CheatMaxQuenna | GameMode2::CheatInfiniteMasks | GameMode2::CheatInfiniteTurbos | GameMode2::CheatInfiniteBombs | GameMode2::CheatSuperEngine;
constexpr u32 NotInTimeTrials = NotInAdventures | GameMode2::CheatSuperTurboPads;
constexpr i32 Kept = 960;  // ticks that an effect still lasts; set anew in every frame

// The order is a priority: with several of these cheats on, the first entry that is on gives the
// weapon.
constexpr struct {
    u32 cheat;
    u8 weapon;
} Endless[] = {{GameMode2::CheatInfiniteBombs, Weapon::Bomb}, {GameMode2::CheatInfiniteTurbos, Weapon::Turbo}, {GameMode2::CheatInfiniteMasks, Weapon::Mask}};

void refillWeapon(Driver& d) {
    if (d.weaponKind != Weapon::None) return;
    for (const auto& endless : Endless) {
        if (!Cheats_IsOn(endless.cheat)) continue;
        d.weaponKind = endless.weapon;
        d.weaponCount = 1;
        return;
    }
}
}  // namespace

// Cheats in neither mask, such as icy tracks, pass both mode tests.
bool Cheats_IsOn(u32 cheat) {
    const GameState& game = Game();
    if ((cheat & NotInTimeTrials) && (game.gameMode & GameMode::TimeTrial)) return false;
    if ((cheat & NotInAdventures) && (game.gameMode & GameMode::Adventure)) return false;
    return game.gameMode2 & cheat;
}

void Cheats_Step(Driver& d) {
    const GameState& game = Game();
    if (!(game.gameMode2 & GameMode2::AllCheats) || (d.kartFlags & KartFlag::ComputerDriven)) return;
    if (game.startCountdown > 0 || (game.gameMode & (GameMode::StartIntro | GameMode::Hub | GameMode::RaceOver))) return;
    refillWeapon(d);
    if (Cheats_IsOn(GameMode2::CheatMaxQuenna)) d.fruitCount = JuicedFruit;
    if (Cheats_IsOn(GameMode2::CheatSuperEngine)) d.superEngineTicks = Kept;
    if (!Cheats_IsOn(GameMode2::CheatInvisibility)) return;
    // The weapon is used only while the timer stands at 0. Later frames just raise the timer
    // again, so the use isn't repeated.
    if (!d.invisibleTicks) Kart_UseWeapon(&d, Weapon::Invisibility, 0);
    d.invisibleTicks = Kept;
}

i32 Cheats_TerrainFor(i32 terrain) {
    constexpr i32 Ice = Terrain::Ice;
    const bool isWater = terrain == Terrain::Water || terrain == Terrain::DeepWater;
    // A negative value leaves the choice to the cheat, while 0 or more overrules it.
    const i32 recorded = Recording_IsIcy();  // recorded buttons only fit the ground on which they were pressed
    const bool isIcy = recorded < 0 ? Cheats_IsOn(GameMode2::CheatIcyTracks) : recorded;
    return isWater || !isIcy ? terrain : Ice;
}
