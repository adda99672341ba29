// Weapons that are items: crates give only those that the player owns.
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

using namespace ids;

static bool isOwned(i32 weapon) { return !itemsanityFlag(weapon) || ApItems_Count(Items::weapon(weapon)) > 0; }

i32 ApItemsanity_Roulette(Driver* kart, i32 weapon, i32 roll) {
    constexpr u32 UselessInArenas = 1 << Weapon::Tnt | 1 << Weapon::Potion | 1 << Weapon::Clock | 1 << Weapon::WarpBall;
    const bool isOn = ApSession_IsSlotLocation(Loc::itemsanity(1, false)) && Race_AllowsChecks();
    if (!isOn || kart->driverId || isOwned(weapon)) return weapon;
    std::array<bool, 11> owned;
    for (std::size_t i = 0; i < owned.size(); ++i) owned[i] = ApItems_Count(Items::id(Items::Weapon0 + i32(i))) > 0;
    const bool inArena = Game().gameMode & GameMode::Crystal;
    const i32 other = ItemSanity_PickWeapon(roll, inArena ? UselessInArenas : 0, owned);
    if (other != Weapon::None || inArena) return other;
    Kart_AddFruit(*kart, 1);
    ApLog_WriteLine("[AP ITEMSANITY] no eligible roulette weapon; granted Quenna\n");
    return other;
}
