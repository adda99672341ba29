// Weapons that are items of the seed: the player's roulette gives only those that were received.
#include "ap/contract/seed_progress.h"
#include "ap/runtime/race_rules.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/kart.h"
#include "core/ids/location.h"
#include "core/log.h"
#include "game/asks/kart_limits.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_fruit.h"

#include <algorithm>
#include <array>
#include <cstdlib>

using namespace ids;

namespace {
// The rules bind driver 0 alone; other karts keep what they drew. A seed without the location of
// flag 1 doesn't treat weapons as items.
bool isInForce(const Driver& kart) { return !kart.driverId && ApSession_IsSlotLocation(Loc::itemsanity(1, false)) && Race_AllowsChecks(); }
// A weapon without a flag isn't an item of the seed, so it counts as owned.
bool isOwned(i32 weapon) { return !itemsanityFlag(weapon) || ApItems_Count(Items::weapon(weapon)) > 0; }

// Returns Weapon::None so that the caller can return it directly: the player gets one fruit and no
// weapon.
i32 giveFruit(Driver& kart, const char* line) {
    Kart_AddFruit(kart, 1);
    ApLog_WriteLine(line);
    return Weapon::None;
}

// `Tier`: weapons that help a kart to catch up. Weapon::None: the player has received none of them.
i32 nearestOwned(i32 weapon) {
    // The order matters, since closeness is measured in places. With Missile3 at place 2 and both
    // Turbo and Missile owned, each is 1 away, and the strict comparison keeps the earlier one,
    // Turbo. A weapon not in the list gets place 6, so the search favours the end of the list.
    constexpr std::array Tier = {Weapon::Mask, Weapon::Turbo, Weapon::Missile3, Weapon::Missile, Weapon::Bomb3, Weapon::Bomb};
    const auto place = std::ranges::find(Tier, weapon) - Tier.begin();
    i32 nearest = Weapon::None;
    // One more than the greatest possible distance, 6, so the first owned weapon is accepted.
    std::ptrdiff_t distance = std::ssize(Tier) + 1;
    for (std::ptrdiff_t i = 0; i < std::ssize(Tier); ++i)
        if (const auto away = std::abs(i - place); away < distance && isOwned(Tier[std::size_t(i)])) nearest = Tier[std::size_t(i)], distance = away;
    return nearest;
}
}  // namespace

i32 ApItemsanity_Roulette(Driver* kart, i32 weapon, i32 roll) {
    constexpr u32 UselessInArenas = 1 << Weapon::Tnt | 1 << Weapon::Potion | 1 << Weapon::Clock | 1 << Weapon::WarpBall;
    if (!isInForce(*kart) || isOwned(weapon)) return weapon;
    std::array<bool, 11> owned;
    // Indexed by the item's offset from Weapon0, not by the weapon's number.
    for (std::size_t i = 0; i < owned.size(); ++i) owned[i] = ApItems_Count(Items::id(Items::Weapon0 + i32(i))) > 0;
    const bool inArena = Game().gameMode & GameMode::Crystal;
    const i32 other = ItemSanity_PickWeapon(roll, inArena ? UselessInArenas : 0, owned);
    // In an arena an empty result is passed on without the fruit.
    if (other != Weapon::None || inArena) return other;
    return giveFruit(*kart, "[AP ITEMSANITY] no eligible roulette weapon; granted Quenna\n");
}

i32 ApItemsanity_BossCatchUp(Driver* kart, i32 weapon) {
    if (!isInForce(*kart) || isOwned(weapon)) return weapon;
    const i32 other = nearestOwned(weapon);
    if (other == Weapon::None) return giveFruit(*kart, "[AP ITEMSANITY] no eligible boss catch-up weapon; granted Quenna\n");
    ApLog_Print("[AP ITEMSANITY] boss catch-up %d not owned; substituted %d\n", weapon, other);
    return other;
}
