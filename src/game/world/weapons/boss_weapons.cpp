/*
 * Lets a computer-driven boss use weapons by a script tied to its position in the lap.
 * Boss_UseScriptedWeapon counts down a wait, uses the weapon of the current step and then picks
 * the step for the present share of the lap. Attacks are complete once launched, while weapons the
 * boss uses on itself are noted in the shared BossWeapons state. Boss_Upkeep reads that state to
 * keep such a protection going and to end it, and it also counts down the defences of the other
 * computer karts. Boss_ForgetLast clears the state, after which the next use loads a script again.
 */
#include "game/world/weapons/boss_weapons.h"
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/table.h"
#include "game/asks/boss_rules.h"
#include "game/asks/race_field.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "game/engine/sound/voice_request.h"
#include "game/world/kart/kart_states.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/race_laps.h"
#include "game/world/robot/ai_weapons.h"
#include "game/world/weapons/mask.h"
#include "game/world/weapons/shield.h"
#include "game/world/weapons/weapon_use.h"

#include <algorithm>
#include <iterator>
#include <type_traits>
#include <utility>

using namespace ids;

namespace {
// bits of BossStep::flags
constexpr u16 Juiced = 1, Repeat = 2;
// Includes the empty step that ends a script, so one less can be used for weapons.
constexpr i32 MostSteps = i32(std::extent_v<decltype(BossWeapons::script)>);

using Script = BossStep[5];
using BossLaunch::Usual, BossLaunch::Backward;
// Ends of the four quarters in 256ths of a lap. The last is 255 because `shareOfLap` stops at 254,
// so the fourth step lasts until the lap ends.
constexpr u8 Q1 = 64, Q2 = 128, Q3 = 192, Q4 = 255;
// One script per row, chosen by the boss id. The second value of a step is the share of the lap at
// which it ends, and the empty step, whose `until` is 0, closes the script. In the first row the
// boss drops TNT up to 64, potions up to 128, TNT up to 192 and then nothing.
constexpr Script Scripts[] = {
    {{Weapon::Tnt, Q1, Usual, 0, 120, Repeat},
     {Weapon::Potion, Q2, Usual, 0, 90, Repeat},
     {Weapon::Tnt, Q3, Usual, 0, 90, Repeat},
     {Weapon::None, Q4, Usual, 0, 60, Repeat},
     {}},
    {{Weapon::Potion, Q1, Usual, 0, 90, Repeat},
     {Weapon::Tnt, Q2, Usual, 0, 90, Juiced | Repeat},
     {Weapon::BossCombo2, Q3, Usual, 0, 90, Repeat},
     {Weapon::None, Q4, Usual, 0, 60, Repeat},
     {}},
    {{Weapon::Bomb, Q1, Backward, 0, 90, Repeat},
     {Weapon::Potion, Q2, Usual, 0, 75, Repeat},
     {Weapon::Bomb, Q3, Backward, 0, 75, Repeat},
     {Weapon::Shield, Q4, Usual, 0, 90, 0},
     {}},
    {{Weapon::BossCombo2, Q1, Usual, 0, 75, Repeat},
     {Weapon::Tnt, Q2, Usual, 0, 60, Juiced | Repeat},
     {Weapon::Bomb, Q3, Backward, 0, 75, Repeat},
     {Weapon::Potion, Q4, Usual, 0, 60, Juiced | Repeat},
     {}},
    {{Weapon::BossCombo0, Q1, Usual, 0, 60, Repeat},
     {Weapon::BossCombo0 + 1, Q2, Backward, 0, 60, Repeat},
     {Weapon::BossCombo2, Q3, Usual, 0, 60, Juiced | Repeat},
     {Weapon::Bomb, Q4, Backward, 0, 45, Repeat},
     {}},
};

struct Pair {
    i32 first, second;
    bool secondJuiced;
};
// Indexed by the distance from BossCombo0, so the order must follow the ids of the combos.
constexpr auto Combos = Table_Of<Pair>({{Weapon::Tnt, Weapon::Tnt, true}, {Weapon::Bomb, Weapon::Tnt, false}, {Weapon::Potion, Weapon::Potion, true}});

// An override takes precedence over the table. At most MostSteps - 1 steps are copied and an empty
// one is written behind them, so the loops over the script find an end even if the source is
// longer.
void loadScript(GameState& game, BossWeapons& boss) {
    const BossStep* steps = ApBoss_OverrideScript();
    if (!steps) steps = Table_At(Scripts, game.bossId);
    i32 count = 0;
    for (; count < MostSteps - 1 && steps[count].until; ++count) boss.script[count] = steps[count];
    boss.script[count] = {};
    boss.step = 0;
}
bool hasScript(const BossWeapons& boss) { return boss.script[0].until; }

const BossStep& currentStep(GameState& game, BossWeapons& boss) {
    // The unsigned comparison also catches a negative step. An index that stands on the closing
    // step loads the script anew and starts at step 0.
    if (u32(boss.step) >= u32(MostSteps) || !boss.script[boss.step].until) loadScript(game, boss);
    return boss.script[boss.step];
}

// Share of the lap already driven, from 0 to 254. With a length of 8000 and 2000 to go it is 6000
// * 256 / 8000 = 192, which is where the fourth quarter begins. A length of 0 gives 0 and avoids
// the division.
i32 shareOfLap(const GameState& game, const Driver& d) {
    constexpr i32 Lap = 256, Last = 254;
    const i32 length = Track_LapLength(game.level);
    return length ? std::clamp((length - d.distanceToFinish) * Lap / length, 0, Last) : 0;
}

// Searches from the first step each time, so the boss may skip steps or fall back. A share of 130
// passes 64 and 128 but not 192 and gives step 2. A change of step clears the marks of what was
// already used, so the new step can act.
void stepOn(GameState& game, BossWeapons& boss, const Driver& d) {
    const i32 share = shareOfLap(game, d), before = boss.step;
    boss.step = 0;
    while (boss.script[boss.step].until && share >= boss.script[boss.step].until) ++boss.step;
    if (boss.step != before) boss.bossStepDone = 0, boss.usedStep = 0;
    if (boss.step < before) loadScript(game, boss);  // usually a new lap has begun, so the script starts again at its first step
}

// Adds 12 or 28 to the step's delay, by one random bit. Outside boss races, without an own
// difficulty, each level of difficulty adds 4 more: a delay of 60 with 12 and difficulty 2 makes
// 80. The sum then goes through `frames`.
void rearm(const GameState& game, BossWeapons& boss, const BossStep& step) {
    constexpr u32 Longer = 0x10;
    i32 wait = step.delay + (GameRng_Step(boss.rngState) & Longer ? 28 : 12);
    const bool arcade = !(game.gameMode & GameMode::BossRace) && !ApRace_HasOwnDifficulty();
    if (arcade) wait += 4 * game.difficulty;
    boss.countdown = i16(frames(wait));
}

// `ramp` counts calls up to `patience`, and the next call moves the boss to the following one of
// three paths: 0, 1, 2, then 0 again. A step that keeps its lane still lets the count fill up, so
// the change comes at once when a freer step follows.
void changeLane(const GameState& game, BossWeapons& boss, const BossStep& step, Driver& d) {
    const i16 patience = frames(30);
    if (!(game.gameMode & GameMode::BossRace) || ApRace_IsRosterOverrideLive()) return;
    if (step.keepsLane || boss.ramp < patience) {
        // The plus sign promotes `patience` to int, because std::min needs both arguments to have
        // the same type.
        boss.ramp = i16(std::min(boss.ramp + 1, +patience));
        return;
    }
    boss.ramp = 0;
    d.branchPath = u8((d.navPath + 1) % 3);
    d.robotFlags |= RobotFlag::BranchWanted;
}

// Tells whether using the weapon again would be wasted. The clock counts as working while any
// driver is affected, the warp ball is pointless for the leader, and a turbo isn't repeated at the
// rank where the last one was used.
bool stillLasts(const BossWeapons& boss, const Driver& d, i32 weapon) {
    switch (weapon) {
    case Weapon::Shield: return d.shieldInstance;
    case Weapon::Mask: return boss.bossMask;
    case Weapon::Clock: return std::any_of(std::begin(Game().drivers), std::end(Game().drivers), [](const Driver* o) { return o && o->clockTicks; });
    case Weapon::Invisibility: return d.invisibleTicks;
    case Weapon::SuperEngine: return d.superEngineTicks;
    case Weapon::WarpBall: return d.rank == 0;
    case Weapon::Turbo: return d.rank == boss.bossLastTurboRank;
    default: return false;
    }
}

// The range test depends on the order of the weapon ids: whatever lies between Shield and WarpBall
// goes to `protectItself` and not to `attack`.
bool isForItself(i32 weapon) {
    return weapon == Weapon::Turbo || (weapon >= Weapon::Shield && weapon <= Weapon::WarpBall) || weapon == Weapon::Invisibility ||
           weapon == Weapon::SuperEngine;
}

// Whether the weapon is juiced is passed through the kart's fruit count, which is swapped for the
// call and put back, so the boss neither gains nor loses fruit. `held` is what the kart seems to
// carry and `kind` is what is launched; they differ for bombs.
void use(Driver& d, i32 held, i32 kind, u32 flags, bool juiced) {
    const u8 fruit = d.fruitCount;
    d.fruitCount = juiced ? JuicedFruit : 0;
    d.weaponKind = u8(held);
    Kart_UseWeapon(&d, kind, flags);
    d.weaponKind = Weapon::None;
    d.fruitCount = fruit;
}

void protectItself(BossWeapons& boss, Driver& d, const BossStep& step) {
    constexpr i32 EngineTicks = 7680;
    // Once per step and rank is enough. The weapon is used again when the boss gains or loses a
    // place or its step changes.
    if (boss.bossStepDone && boss.bossLastRank == d.rank && boss.bossLastStep == boss.step) return;
    boss.bossStepDone = 1;
    boss.bossLastRank = d.rank;
    boss.bossLastStep = boss.step;
    // The marks above are already set, so a weapon skipped here isn't tried again until the rank
    // or the step changes.
    if (ApRace_IsRosterOverrideLive() && stillLasts(boss, d, step.weapon)) return;
    use(d, step.weapon, step.weapon, 0, step.flags & Juiced);
    if (step.weapon == Weapon::Turbo) boss.bossLastTurboRank = d.rank;
    if (step.weapon == Weapon::SuperEngine) boss.bossEngineTicks = EngineTicks;
    // Counts as worn just when a mask object really came into being.
    if (step.weapon == Weapon::Mask) boss.bossMask = d.maskObject != nullptr;
    boss.protectedBoss = &d;
    boss.bossProtection = 1;
}

void attack(GameState& game, BossWeapons& boss, Driver& d, const BossStep& step) {
    i32 weapon = step.weapon;
    bool juiced = step.flags & Juiced, second = false;
    // A combo alternates between its two weapons by the parity of `repeats`, which runs from 0 to
    // 5 and back to 0. The pair of bomb and TNT gives a bomb at 0, TNT at 1 and a bomb again at 2.
    if (weapon >= Weapon::BossCombo0 && weapon <= Weapon::BossCombo2) {
        const Pair& pair = Combos[weapon - Weapon::BossCombo0];
        second = boss.repeats & 1;
        boss.repeats = i16((boss.repeats + 1) % 6);
        weapon = second ? pair.second : pair.first;
        juiced |= second && pair.secondJuiced;
    }
    // 5 is odd, so a combo that follows begins with its second weapon and wraps the count to 0.
    if (weapon == Weapon::Tnt && step.launch == BossLaunch::StartsPair) boss.repeats = 5;
    VoiceLine_RequestForDriver(second ? ids::VoiceLine::UsesBomb : ids::VoiceLine::DropsWeapon, &d, Globals().characterIds[0]);
    const u32 flags = (step.launch == Backward ? LaunchFlag::Backward : 0) | (second ? LaunchFlag::Forward : 0);
    const bool isShot = weapon == Weapon::Bomb || weapon == Weapon::Bomb3 || weapon == Weapon::Missile3;
    // Bombs and missiles share one launch kind. The weapon held by the kart, set in `use`, still
    // tells them apart.
    const i32 kind = isShot ? i32(Weapon::Missile) : weapon;
    const bool twice = weapon == Weapon::Potion && game.bossId == i32(BossId::ZyroxFinal) && !(game.gameMode & GameMode::Cup);
    use(d, weapon, kind, twice ? LaunchFlag::Backward : flags, juiced);
    if (twice) use(d, weapon, kind, LaunchFlag::Backward, juiced);
}

void act(GameState& game, BossWeapons& boss, Driver& d, const BossStep& step) {
    constexpr i16 MostRepeats = 5;
    boss.bossDecision = 1;
    // A step without Repeat acts once. `usedStep` holds the step plus one, so 0 means none: at
    // step 3 the first call stores 4 and goes on, and the second finds 4 and returns.
    if (!(step.flags & Repeat) && std::exchange(boss.usedStep, i16(boss.step + 1)) == boss.step + 1) return;
    if (step.weapon == Weapon::None)
        boss.repeats = i16(step.flags & Repeat ? std::min<i32>(boss.repeats + 1, MostRepeats) : 0);
    else if (isForItself(step.weapon))
        protectItself(boss, d, step);
    else
        attack(game, boss, d, step);
}

void endMask(BossWeapons& boss, Driver& d) {
    // The object isn't removed here; its time is set to 0 and it is left to end by itself.
    if (d.maskObject) Thread_Object<MaskObject>(d.maskObject)->timeLeft = 0;
    d.kartFlags &= ~KartFlag::MaskOn;
    boss.bossMask = 0;
}

void endProtection(BossWeapons& boss, Driver& d) {
    if (d.shieldInstance) Shield_Break(d);
    if (d.invisibleTicks) Kart_EndInvisibility(d);
    if (boss.bossMask) endMask(boss, d);
    d.superEngineTicks = d.invulnerableTicks = boss.bossEngineTicks = 0;
}

void countDown(i32& ticks) {
    if (ticks > 0) ticks = std::max(ticks - Game().frameTicks, 0);
}

// Called while the race is on for the kart that last protected itself. It counts the timers down
// and renews the turbo that the super engine and the mask give.
void keepProtection(BossWeapons& boss, Driver& d) {
    constexpr i32 Ticks = 120, Fire = 128, NearlyOut = 63;
    // Taken before the count, so the frame in which the time reaches 0 can be told from those in
    // which the kart wasn't invisible at all. A hit also ends the invisibility early.
    const bool invisible = d.invisibleTicks;
    countDown(d.invisibleTicks);
    if (invisible && (!d.invisibleTicks || (d.robotFlags & RobotFlag::HitReaction))) Kart_EndInvisibility(d);
    countDown(d.superEngineTicks);
    if (d.superEngineTicks && d.pathSpeed > 0) Kart_AddTurbo(&d, Ticks, TurboFlag::Ground | TurboFlag::AtLeast, Fire);
    if (boss.bossMask && d.maskObject) {
        d.kartFlags |= KartFlag::MaskOn;
        // Adds turbo just when the reserves are down to 63 or less, not in each frame.
        if (d.reserves <= NearlyOut) Kart_AddTurbo(&d, Ticks, TurboFlag::UpToAmount, Fire);
    } else if (boss.bossMask) {
        // The mask object is gone although the mark is still set, so the flag and the mark are
        // cleared too.
        endMask(boss, d);
    }
    countDown(d.invulnerableTicks);
}

// Counts down the defences of a computer kart that `keepProtection` doesn't look after.
void runDown(Driver& d) {
    const bool invisible = d.invisibleTicks;
    for (i32* const ticks : {&d.invisibleTicks, &d.superEngineTicks, &d.invulnerableTicks}) countDown(*ticks);
    if (invisible && !d.invisibleTicks) Kart_EndInvisibility(d);
}
}  // namespace

void Boss_Upkeep(GameState& game) {
    BossWeapons& boss = Boss_Weapons();
    Driver* const d = boss.protectedBoss;
    for (Driver* const other : game.drivers)
        if (other && (other->kartFlags & KartFlag::ComputerDriven) && (other != d || !boss.bossProtection)) runDown(*other);
    if (!boss.bossProtection || !d) return;
    // The kart may have left the race since it was noted. Its pointer is compared with the drivers
    // before anything is read through it.
    if (std::find(std::begin(game.drivers), std::end(game.drivers), boss.protectedBoss) == std::end(game.drivers)) {
        boss.protectedBoss = nullptr;
        boss.bossProtection = boss.bossMask = boss.bossStepDone = 0;
        boss.bossEngineTicks = 0;
        // -1 equals no rank or step, so the next protection isn't mistaken for a repeat.
        boss.bossLastTurboRank = boss.bossLastRank = boss.bossLastStep = -1;
    } else if ((game.gameMode & GameMode::RaceOver) || (d->kartFlags & KartFlag::Finished)) {
        endProtection(boss, *d);
    } else {
        keepProtection(boss, *d);
    }
}

void Boss_ForgetLast() {
    BossWeapons& boss = Boss_Weapons();
    BossWeapons fresh = {};
    fresh.bossLastRank = fresh.bossLastStep = fresh.bossLastTurboRank = -1;
    // The random state is carried over, so the waits continue their sequence and don't repeat the
    // same one after a reset.
    std::copy(std::begin(boss.rngState), std::end(boss.rngState), fresh.rngState);
    boss = fresh;
}

void Boss_UseScriptedWeapon(GameState& game, Driver& d) {
    BossWeapons& boss = Boss_Weapons();
    const bool begins = !hasScript(boss);
    const BossStep step = currentStep(game, boss);
    // The call that loads the script just starts the wait. While the boss may not fire the wait is
    // restarted at each call, so the full delay has to pass once it may.
    if (begins || !Robot_MayFire(d)) return rearm(game, boss, step);
    changeLane(game, boss, step, d);
    if (--boss.countdown > 0) return;
    rearm(game, boss, step);
    act(game, boss, d, step);
    // The lap position is looked at just here, after a use. A step can therefore outlast its end
    // by one wait, and the wait before the new step's first weapon still has the old step's delay.
    stepOn(game, boss, d);
}
