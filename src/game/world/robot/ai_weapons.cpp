/*
 * Decides in each frame which computer karts fire. Ordinary karts one place ahead of or behind a
 * player fire by small random chances, while bosses fire by their script. Both work through state
 * in the driver: aiWeaponCooldown keeps a kart out of the random attacks, and weaponKind is filled
 * only for the shot. In a race against the final boss with its rivals, five karts take turns
 * through the shared BossWeapons state instead.
 */
#include "game/world/robot/ai_weapons.h"
#include "core/dev_switches.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/sound.h"
#include "game/asks/boss_rules.h"
#include "game/asks/race_field.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/whole_frame.h"
#include "game/world/weapons/boss_weapons.h"
#include "game/world/weapons/shield.h"
#include "game/world/weapons/weapon_use.h"

#include <iterator>

using namespace ids;

namespace {
constexpr i32 RacePeace = 19199, BossPeace = 4799;  // ticks after the start before computer karts use weapons
constexpr i32 FirstRival = 1, LastRival = 5, Rivals = 5;

// Compares squared distances, so no root is needed, and in 64 bits so that the squares don't
// overflow. Height is ignored. A distance of 1000 is in range, 700 and 5000 are not.
bool isInRange(const Driver& a, const Driver& b) {
    constexpr i64 TooNear = 768, TooFar = 4608;
    const LVec3 &from = a.kartInstance->matrix.t, &to = b.kartInstance->matrix.t;
    const i64 x = to.x - from.x, z = to.z - from.z, squared = x * x + z * z;
    return squared > TooNear * TooNear && squared < TooFar * TooFar;
}

// Gives the kart at this rank if it can attack now, else null. The unsigned cast also turns rank
// -1, the place ahead of the leader, into an index that fails the range test.
Driver* shooterAt(const GameState& game, i32 rank, const Driver& target) {
    Driver* const d = u32(rank) < std::size(game.driversByRank) ? game.driversByRank[rank].get() : nullptr;
    const bool ready = d && d != &target && (d->kartFlags & KartFlag::ComputerDriven) && !(d->kartFlags & KartFlag::Finished) && d->navFrame &&
                       !(d->robotFlags & RobotFlag::HitReaction) && !d->aiWeaponCooldown && !d->carriedObject && !d->clockTicks;
    return ready && d->kartInstance && target.kartInstance && isInRange(*d, target) ? d : nullptr;
}

void fire(Driver& shooter, const Driver& target, i32 held, i32 line) {
    constexpr i32 Pause = 240;
    // The weapon is held only during this call and cleared again below. Bomb and missile both pass
    // Missile to Kart_UseWeapon, so weaponKind is what tells them apart.
    shooter.weaponKind = u8(held);
    const bool dropped = held == Weapon::Tnt || held == Weapon::Potion;
    VoiceLine_RequestForDriver(line, &shooter, Globals().characterIds[target.driverId & 7]);
    Kart_UseWeapon(&shooter, dropped ? held : i32(Weapon::Missile), 0);
    // The pause is 240 to 495 before frames() fits it to the frame rate.
    const i32 pause = Pause + (MenuRng_Next() & 255);
    shooter.aiWeaponCooldown = i16(frames(pause));
    shooter.weaponKind = Weapon::None;
    // Takes back the fruit that fireFromAhead may have given for a juiced shot.
    shooter.fruitCount = 0;
}

void fireFromAhead(GameState& game, Driver& shooter, const Driver& player) {
    // Each of the three cases has a chance of 1 in 200 per call, so 197 of 200 calls do nothing.
    switch (MenuRng_Next() % 200) {
    case 0:
        // Juiced drops come only after the kart's first lap, and then in half of the cases.
        if (shooter.lapIndex && MenuRng_Next() % 100 < 50) shooter.fruitCount = JuicedFruit;
        return fire(shooter, player, game.levelFrameCount / frames(1) & 1 ? Weapon::Tnt : Weapon::Potion, ids::VoiceLine::DropsWeapon);
    case 1: return fire(shooter, player, Weapon::Bomb, ids::VoiceLine::UsesBomb);
    case 2: return fire(shooter, player, Weapon::Missile, ids::VoiceLine::UsesMissile);
    default: return;
    }
}

void fireFromBehind(const GameState& game, Driver& shooter, const Driver& player) {
    // Four of 800 values fire: 2 and 3 give a bomb, 0 and 1 a missile, or also a bomb on the
    // shooter's last lap.
    const u16 chance = MenuRng_Next() % 800;
    if (chance > 3) return;
    const bool lastLap = shooter.lapIndex + 1 >= game.lapCount;
    fire(shooter, player, chance > 1 || lastLap ? Weapon::Bomb : Weapon::Missile, ids::VoiceLine::UsesMissile);
}

void attackPlayer(GameState& game, const Driver& player) {
    constexpr i32 LastAttacked = 2, Home = 16000;
    if (Driver* const ahead = shooterAt(game, player.rank - 1, player)) fireFromAhead(game, *ahead, player);
    const bool nearlyHome = player.lapIndex + 1 >= game.lapCount && player.distanceToFinish <= Home;
    // Ranks count from 0, so only the first three places are attacked from behind, and no longer
    // on the last stretch of the last lap. Attacks from ahead have no such limit.
    if (player.rank > LastAttacked || nearlyHome) return;
    if (Driver* const behind = shooterAt(game, player.rank + 1, player)) fireFromBehind(game, *behind, player);
}

// In a boss race this is the first computer kart after the players' seats. In a cup with a boss it
// is the kart with the boss's character, or the first rival if nobody has it. Null means that no
// kart fires by script.
Driver* bossOfRace(GameState& game) {
    if (game.gameMode & GameMode::BossRace) {
        for (Driver* const d : game.drivers)
            if (d && d->driverId >= game.playerCount && (d->kartFlags & KartFlag::ComputerDriven)) return d;
        return nullptr;
    }
    const i32 character = ApRace_CupBoss();
    if (character < 0) return nullptr;
    Driver* boss = game.drivers[FirstRival];
    for (Driver* const d : game.drivers)
        if (d && (d->kartFlags & KartFlag::ComputerDriven) && Globals().characterIds[d->driverId & 7] == character) boss = d;
    if (!boss || !(boss->kartFlags & KartFlag::ComputerDriven)) return nullptr;
    if (!boss->aiWeaponCooldown) boss->aiWeaponCooldown = 1;  // `shooterAt` passes over karts with a cooldown, so this boss fires only by its script
    return boss;
}

// In a race against the final boss and four rivals, the five take turns with their weapons.
void runGauntlet(GameState& game) {
    BossWeapons& boss = Boss_Weapons();
    const i32 first = u32(boss.bossRoundRobin) < u32(Rivals) ? boss.bossRoundRobin : 0;
    for (i32 i = 0; i < Rivals; ++i) {
        // If the stored turn is 3, the karts are asked in the order 3, 4, 0, 1, 2, which are
        // drivers 4, 5, 1, 2, 3.
        const i32 turn = (first + i) % Rivals;
        Driver* const rival = game.drivers[FirstRival + turn];
        if (!rival || !Robot_MayFire(*rival)) continue;
        boss.bossDecision = 0;
        Boss_UseScriptedWeapon(game, *rival);
        // The turn passes on only if the script made a decision; otherwise the same kart is asked
        // first in the next frame. Either way at most one kart acts per call.
        if (boss.bossDecision) boss.bossRoundRobin = (turn + 1) % Rivals;
        return;
    }
    // Reached only when none of the five may fire. The protection is released once none of its
    // effects is left on the protected boss.
    const Driver* const d = boss.protectedBoss;
    if (d && (d->invulnerableTicks || d->invisibleTicks || boss.bossMask || d->superEngineTicks)) return;
    boss.protectedBoss = nullptr;
    boss.bossProtection = 0;
}
}  // namespace

// Unlike shooterAt this doesn't look at aiWeaponCooldown, so a pause after a shot doesn't cost a
// kart its turn in runGauntlet.
bool Robot_MayFire(const Driver& d) {
    constexpr i32 Rolling = 8000;
    return (d.kartFlags & KartFlag::ComputerDriven) && !(d.kartFlags & KartFlag::Finished) && !(d.robotFlags & RobotFlag::HitReaction) && !d.carriedObject &&
           !d.clockTicks && d.pathSpeed > Rolling;
}

void AiWeapons_Tick() {
    GameState& game = Game();
    const bool over = game.gameMode & GameMode::RaceOver, bossRace = game.gameMode & GameMode::BossRace;
    if (over && ApRace_IsRosterOverrideLive())
        for (i32 seat = FirstRival; seat <= LastRival; ++seat)
            if (Driver* const rival = game.drivers[seat]; rival && rival->shieldInstance) Shield_Break(*rival);
    // Comes before the early return, so it also runs during the peace after the start and when
    // computer weapons are off.
    Boss_Upkeep(game);
    if (!game.race.aiWeapons || game.raceClock <= (bossRace ? BossPeace : RacePeace)) return;
    if (bossRace && !over && ApRace_IsRosterOverrideLive()) return runGauntlet(game);
    // Must come before the attacks on players, because it gives a cup's boss the cooldown that
    // keeps shooterAt from choosing it.
    Driver* const boss = bossOfRace(game);
    // The chances are rolled per call, so rolling in additional frames would raise the rate of
    // fire. The boss's script below isn't bound to these conditions.
    if (!Dev_NoItems() && !over && isWholeFrame())
        for (i32 seat = 0; seat < game.playerCount; ++seat)
            if (const Driver* const player = game.drivers[seat]) attackPlayer(game, *player);
    if (boss) Boss_UseScriptedWeapon(game, *boss);
}
