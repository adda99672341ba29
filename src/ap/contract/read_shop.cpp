// Reads the Quenna Shop of a seed.
#include "ap/contract/check_reading.h"

namespace {

struct ShopHub {
    const char* name;
    i32 level;
    i32 cheapest, dearest;  // range of prices in this hub, before the seed's percentage is applied
};
// The position in this list is the hub's number in ids::Loc::shop and in shop.hubs, so another
// order would give the hubs the locations of others.
constexpr std::array<ShopHub, PlanQuennaShop::Hubs> Hubs{{{"Driftwood Shore", 26, 10, 30},
                                                          {"Prism Hollow", 25, 20, 45},
                                                          {"Sunken Vaults", 27, 20, 45},
                                                          {"Frostfen Reach", 28, 30, 60},
                                                          {"Ironspire Keep", 29, 40, 80}}};
constexpr i64 SlotsOfBlock = 40, UsedSlots = 25;  // for each hub: reserved location numbers, and how many of them the shop may use

// How much Quenna must have been banked before the slot is on sale; 0: it is on sale from the start.
i32 bankedForSlot(const PlanQuennaShop& shop, i32 slot) {
    const i32 open = shop.slots < 5 ? std::min(shop.slots, 2) : (shop.slots + 1) / 2;
    const i32 behind = (slot - open) * shop.price;
    return slot <= open ? 0 : behind < 3 ? 1 : (behind + 1) / 2;
}

// Rounds to the nearest whole number, halves upwards, and never goes below 1: 10 at 75 percent is
// 750, which gives 8.
i32 scaledPrice(i32 price, i32 percent) { return price * percent <= 149 ? 1 : (price * percent + 50) / 100; }

}  // namespace

// Creates the slots with a price of 0; ReadShopCheck fills in the real price later and needs the
// slots to exist. Names count slots from 1, locations from 0. The checks have no routes because no
// race earns them.
void AddShopChecks(ReaderTables& tables) {
    PlanQuennaShop& shop = tables.plan.shop;
    for (std::size_t hub = 0; shop.slots && hub < Hubs.size(); ++hub)
        for (i32 slot = 1; slot <= shop.slots; ++slot) {
            const i64 location = ids::Loc::shop(static_cast<int>(hub), slot - 1);
            shop.hubs[hub].push_back({.location = location, .price = 0, .unlockBanked = bankedForSlot(shop, slot)});
            ContentPlan_AddCheckIdentity(tables.races.checks, {.location = location,
                                                               .owner = "hub:" + std::to_string(Hubs[hub].level),
                                                               .kind = "quenna_shop",
                                                               .displayName = std::string(Hubs[hub].name) + " Shop: Slot " + std::to_string(slot),
                                                               .routes = {}});
        }
}

// Walks the tail of the list in the order in which AddShopChecks made the slots. With 3 slots in
// each of the 5 hubs, the last 15 checks are compared.
void RequireShopLast(const ReaderTables& tables, const Json& checks) {
    std::size_t place = checks.size() - static_cast<std::size_t>(tables.plan.shop.slots) * Hubs.size();
    for (const auto& hub : tables.plan.shop.hubs)
        for (const PlanShopSlot& slot : hub)
            ContentPlan_Require(checks[place++].at("location") == slot.location, "Quenna Shop checks are not the last checks in hub and slot order");
}

void ReadShopCheck(ReaderTables& tables, i64 location, const Json& check) {
    ContentPlan_Require(check.contains("price") && !check.contains("boost") && !check.contains("stats"), "a Quenna Shop check carries exactly its price");
    const i64 number = location - ids::Loc::shop(0, 0);
    // Must come before the division below, whose results index Hubs and shop.hubs. Number 83 is
    // hub 2, slot 3, while number 30 falls into the unused rest of the first block and is refused.
    ContentPlan_Require(number >= 0 && number < SlotsOfBlock * std::ssize(Hubs) && number % SlotsOfBlock < UsedSlots,
                        "Quenna Shop check outside the minted block");
    PlanQuennaShop& shop = tables.plan.shop;
    const auto hub = static_cast<std::size_t>(number / SlotsOfBlock), slot = static_cast<std::size_t>(number % SlotsOfBlock);
    const i32 price = ContentPlan_ReadExactInteger(check.at("price"), 0, 100000);
    bool isOfBand = false;
    // Rounding cannot be undone, so each plain price of the band is scaled and compared. At 50
    // percent the first hub's 10 to 30 become 5 to 15, and a price of 16 is refused.
    for (i32 plain = Hubs[hub].cheapest; plain <= Hubs[hub].dearest; ++plain) isOfBand = isOfBand || price == scaledPrice(plain, shop.price);
    ContentPlan_Require(isOfBand, "a Quenna Shop price is not a scaled price of its hub's band");
    // A slot can be within the block and still lie beyond the number of slots in this seed, so
    // this check has to precede the access below.
    ContentPlan_Require(slot < shop.hubs[hub].size(), WrongIdentity);
    ContentPlan_Require(check.at("unlock_banked") == shop.hubs[hub][slot].unlockBanked, WrongIdentity);
    shop.hubs[hub][slot].price = price;
}
