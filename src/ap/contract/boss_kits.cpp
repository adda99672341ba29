#include "ap/contract/boss_kits.h"

#include "core/ids/character.h"
#include "core/ids/kart.h"

#include <algorithm>
#include <functional>

using namespace ids;

namespace {

constexpr u16 Juiced = 1, Repeat = 2;  // BossStep::flags
constexpr u8 Back = 2;

enum Code {
    Nothing,
    Crate,
    Nitro,
    Potion,
    RedPotion,
    BombBack,
    Bomb,
    Missile,
    Crates,
    BombAndCrate,
    Potions,
    RedPotions,
    Turbo,
    Shield,
    Mask,
    Invisible,
    Engine
};
constexpr BossKitCode Codes[] = {
    {Weapon::None, 0, 0, Repeat, 60},
    {Weapon::Tnt, 0, 0, Repeat, 90},
    {Weapon::Tnt, 0, 0, Juiced | Repeat, 90},
    {Weapon::Potion, 0, 0, Repeat, 90},
    {Weapon::Potion, 0, 0, Juiced | Repeat, 90},
    {Weapon::Bomb, Back, 0, Repeat, 76},
    {Weapon::Bomb, 0, 0, Repeat, 76},
    {Weapon::Missile, 0, 0, Repeat, 120},
    {Weapon::BossCombo0, 0, 0, Repeat, 76},
    {Weapon::BossCombo0 + 1, Back, 0, Repeat, 76},
    {Weapon::BossCombo2, 0, 0, Repeat, 76},
    {Weapon::BossCombo2, 0, 0, Juiced | Repeat, 76},
    {Weapon::Turbo, 0, 0, 0, 120},
    {Weapon::Shield, 0, 0, 0, 90},
    {Weapon::Mask, 0, 0, 0, 240},
    {Weapon::Invisibility, 0, 0, 0, 240},
    {Weapon::SuperEngine, 0, 0, 0, 240},
};
static_assert(std::size(Codes) == 17);

constexpr Code Signatures[4][BossKit::GarageRows] = {{Crate, Potion, Crate, Nothing, Crate},
                                                     {Potion, Nitro, Potions, Nothing, Potion},
                                                     {BombBack, Potion, BombBack, Shield, Potion},
                                                     {Potions, Nitro, BombBack, RedPotion, Nitro}};
constexpr i32 Starts[4][BossKit::GarageRows] = {{0, 16, 33, 47, 70}, {0, 15, 34, 83, 93}, {0, 16, 42, 57, 70}, {0, 16, 33, 47, 70}};  // on their home tracks

}  // namespace

std::span<const BossKitCode> BossKit_Codes() { return Codes; }

i32 BossKit_Cooldown(const BossKitCode& code, KitIntensity intensity) {
    static constexpr std::array quarters{6, 4, 3, 2};
    return code.cooldown * quarters[static_cast<std::size_t>(intensity)] / 4;
}

std::array<BossKitRow, BossKit::GarageRows> BossKit_Signature(int garage, KitIntensity intensity) {
    std::array<BossKitRow, BossKit::GarageRows> rows;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const BossKitCode& code = Codes[Signatures[garage][i]];
        rows[i] = {0, code.weapon, code.launch, code.keepLane, static_cast<u16>(BossKit_Cooldown(code, intensity)), code.flags};
    }
    return rows;
}

std::array<i32, BossKit::GarageRows> BossKit_Starts(int garage, i32 checkpoints) {
    const i32 last = TrackCheckpoints[static_cast<std::size_t>(LevelOfBoss[static_cast<std::size_t>(garage)])] - 1;
    std::array<i32, BossKit::GarageRows> starts;
    std::ranges::transform(Starts[garage], starts.begin(), [&](i32 start) { return start >= last ? checkpoints - 1 : (checkpoints - 1) * start / last; });
    return starts;
}

bool ContentPlan_CanCarryBossAttack(int garage, i32 checkpoints) {
    if (garage < 0 || garage > 3 || checkpoints < 1) return false;
    const auto starts = BossKit_Starts(garage, checkpoints);
    return std::ranges::adjacent_find(starts, std::greater_equal()) == starts.end() && starts.back() < checkpoints;
}
