// The small sections of a seed's plan, such as the Quenna Shop and item packs.
#pragma once
#include "ap/contract/plan_json.h"
#include <array>
#include <map>
#include <vector>

struct PlanPadClient {
    bool present = false;
    bool raceTypeAlways = false;  // true: a pad with several open races always shows a menu, unless the player has set otherwise
    bool trackerPadLaunch = false;
};
struct PlanShopSlot {
    i64 location = 0;
    i32 price = 0, unlockBanked = 0;  // price in Quenna; unlockBanked: Quenna to bank before the slot is on sale
};
struct PlanQuennaShop {
    static constexpr std::size_t Hubs = 5;
    i32 slots = 0, price = 0;  // slots: in each hub; price: percent of the usual prices
    bool progressionExcluded = false, hints = false;
    std::array<std::vector<PlanShopSlot>, Hubs> hubs{};
};
struct PlanGlobalChecks {
    bool itemsanity = false, hitCharacter = false;
};
struct PlanRacers {
    static constexpr i32 Zyrox = 15;
    bool present = false;  // true: racers are items
    i32 startingRacer = 0;
    bool removePlayableZyrox = false;
    i32 requestedLocks = 0;
};
using ItemPacks = std::map<i64, i32>;  // item id to number of copies

ItemPacks ContentPlan_ReadItemPacks(const Json& section, bool hasItemBoxes);
void ContentPlan_ReadGlobalChecks(const Json& section, PlanGlobalChecks& checks);
void ContentPlan_ReadRacers(const Json& section, PlanRacers& racers);
void ContentPlan_ReadPadClient(const Json& section, PlanPadClient& client);
void ContentPlan_ReadQuennaShop(const Json& section, PlanQuennaShop& shop);
