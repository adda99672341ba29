/*
 * Runs the roulette of a kart as a small state machine inside its Driver: weaponKind says whether
 * it turns, and itemTimer how long it still will. Roulette_Update counts the timer down and draws
 * a weapon when it runs out; the other functions only start, prolong or shorten that countdown, or
 * give a weapon at once. A draw picks a table of chances by the kart's place in the race, unless
 * the kart is a player far behind a boss. Drawn and given weapons both end in `put`, which resets
 * the timer and sets count and blink together.
 */
#include "game/world/weapons/weapon_roulette.h"
#include "core/dev_switches.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "game/asks/kart_limits.h"
#include "game/asks/traps.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/checkpoints.h"
#include "game/world/race/race_laps.h"

#include <algorithm>

using namespace ids;

namespace {
// In 1/30 s. Held: how long a `Roulette_Hold` lasts; Slide: until the roulette's icon has slid into place.
constexpr i16 Turns = 60, Held = 5, Blink = 15, Slide = 5;
// The shares of each row add up to this, so a share of 60 is a chance of 30 percent.
constexpr i32 Rolls = 200;

struct Chance {
    u8 weapon, share;
};
using Row = Chance[11];
// Entries that a shorter row leaves out are zero, and a share of 0 can't be drawn.
constexpr Row Leader = {{Weapon::Potion, 60}, {Weapon::Tnt, 60}, {Weapon::Shield, 40}, {Weapon::Turbo, 20}, {Weapon::Bomb, 20}};
constexpr Row Front = {{Weapon::Bomb, 40},  {Weapon::Missile, 40}, {Weapon::Tnt, 30},  {Weapon::Potion, 25},
                       {Weapon::Turbo, 30}, {Weapon::Shield, 25},  {Weapon::Bomb3, 10}};
constexpr Row Middle = {{Weapon::Missile, 45}, {Weapon::Missile3, 25}, {Weapon::Bomb3, 25}, {Weapon::Turbo, 40},
                        {Weapon::Mask, 20},    {Weapon::Bomb, 20},     {Weapon::Clock, 5},  {Weapon::WarpBall, 20}};
constexpr Row Last = {{Weapon::Turbo, 45}, {Weapon::Mask, 45}, {Weapon::WarpBall, 35}, {Weapon::Missile3, 40}, {Weapon::Clock, 20}, {Weapon::Bomb3, 15}};
constexpr Row Arena = {{Weapon::Missile, 30}, {Weapon::Missile3, 15},     {Weapon::Bomb, 30},       {Weapon::Bomb3, 15},
                       {Weapon::Tnt, 25},     {Weapon::Potion, 20},       {Weapon::Shield, 20},     {Weapon::Mask, 15},
                       {Weapon::Spring, 5},   {Weapon::Invisibility, 15}, {Weapon::SuperEngine, 10}};
constexpr Row Alone = {{Weapon::Turbo, 120}, {Weapon::Mask, 40}, {Weapon::Shield, 40}};

constexpr bool isFull(const Row& row) {
    i32 sum = 0;
    for (const Chance& chance : row) sum += chance.share;
    return sum == Rolls;
}
// A changed share must be balanced within its row, or the build stops here.
static_assert(isFull(Leader) && isFull(Front) && isFull(Middle) && isFull(Last) && isFull(Arena) && isFull(Alone));

const Row& rowFor(const Driver& d) {
    const GameState& game = Game();
    if (game.gameMode & GameMode::Battle) return Arena;
    const i32 racers = i32(std::count_if(std::begin(game.drivers), std::end(game.drivers), [](const Ptr<Driver>& driver) { return bool(driver); }));
    if (racers < 2) return Alone;
    if (d.rank == 0) return Leader;
    // Scales the rank so that small fields use the later rows too: of 4 racers, rank 1 becomes 2
    // (Front), rank 2 becomes 4 (Middle) and rank 3 becomes 6 (Last). There are at least two
    // racers here, so the division is sound.
    const i32 place = d.rank * 8 / racers;  // the place that the kart would have among eight racers, from 0
    return place < 3 ? Front : place < 6 ? Middle : Last;
}

i32 countOf(i32 weapon) { return weapon == Weapon::Bomb3 || weapon == Weapon::Missile3 ? 3 : 1; }

void put(Driver& d, i32 weapon, i32 sound = Sound::Notice) {
    d.itemTimer = 0;
    d.weaponKind = u8(weapon);
    d.weaponCount = weapon == Weapon::None ? u8(0) : u8(countOf(weapon));
    d.itemBlink = u8(frames(Blink));
    if (weapon != Weapon::None && Kart_IsHuman(d)) Kart_PlaySound(d, sound);
}

i32 rollFor(Driver& d) {
    // Both functions get the same roll, and the second may replace the weapon that the first one
    // chose.
    const i32 roll = MenuRng_Next() % Rolls;
    return ApItemsanity_Roulette(&d, Weapon_Roulette(d, roll), roll);
}

// For a player who is far behind in a boss race. Weapon::None: the roulette decides.
i32 catchUpWeapon(const Driver& d) {
    constexpr i32 FarBehind = 4, Behind = 12;  // a quarter and a twelfth of a lap
    const GameState& game = Game();
    const Driver* const leader = game.driversByRank[0];
    if (!(game.gameMode & GameMode::BossRace) || (game.gameMode & GameMode::Cup) || !Kart_IsHuman(d) || !leader) return Weapon::None;
    const i32 lap = Track_LapLength(game.level);
    const i64 behind = Race_Progress(*leader, lap) - Race_Progress(d, lap);
    // Multiplies instead of dividing, and tests the larger gap first. With a lap of 12000, more
    // than 3000 behind gives the mask, and more than 1000 the turbo.
    return behind * FarBehind > lap ? Weapon::Mask : behind * Behind > lap ? Weapon::Turbo : Weapon::None;
}

void draw(Driver& d) {
    const i32 catchUp = catchUpWeapon(d);
    // A catch-up weapon that is refused gives way to ordinary rolls, which repeat until one is
    // accepted. The loop relies on some weapon being acceptable.
    i32 weapon = catchUp == Weapon::None ? rollFor(d) : ApItemsanity_BossCatchUp(&d, catchUp);
    while (ApTrap_RefusesWeapon(d, weapon)) weapon = rollFor(d);
    put(d, weapon);
}
}  // namespace

i32 Weapon_Roulette(const Driver& d, i32 roll) {
    for (const Chance& chance : rowFor(d)) {
        // Walks through the shares: in Leader a roll of 130 becomes 70, then 10, which is below
        // the 40 of the shield.
        if (roll < chance.share) return chance.weapon;
        roll -= chance.share;
    }
    // Reached only by a roll of 200 or more, since the shares cover all lower ones.
    return Weapon::Turbo;
}

void Roulette_Start(Driver& d) {
    if (d.weaponKind != Weapon::None || Dev_NoItems()) return;
    d.weaponKind = Weapon::Roulette;
    d.weaponCount = 0;
    d.itemTimer = i16(frames(Turns));
    d.itemIconSteps = i16(frames(Slide));
}

void Roulette_Give(Driver& d, i32 weapon, i32 sound) {
    if (d.weaponKind == Weapon::None) put(d, weapon, sound);
}

void Roulette_Update(Driver& d) {
    if (d.itemBlink) --d.itemBlink;
    // The timer counts only while the roulette turns, because the kind is tested first.
    if (d.weaponKind == Weapon::Roulette && --d.itemTimer <= 0) draw(d);
}

void Roulette_Hold(Driver& d) {
    d.weaponKind = Weapon::Roulette;
    // Each call winds the timer up again, so the draw comes a sixth of a second after the last
    // call.
    d.itemTimer = i16(frames(Held));
}

void Roulette_Stop(Driver& d) {
    // 1 rather than 0, since the update lowers the timer before it tests it.
    if (d.weaponKind == Weapon::Roulette) d.itemTimer = 1;
}
