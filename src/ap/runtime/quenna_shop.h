// The shops of the hubs, where banked fruit buys checks. Each slot of the seed has a place in one of them.
#pragma once
#include "ap/contract/plan_options.h"
#include "core/types.h"

#include <span>
#include <string>

std::span<const PlanShopSlot> QuennaShop_Slots(i32 level);  // what the shop of this hub sells; empty where there is none

void QuennaShop_SendHints(i32 level);  // while its menu is open: what it sells is hinted once

enum class ShopEntry { Affordable, TooDear, NotOnSale, Sold };
ShopEntry QuennaShop_EntryState(const PlanShopSlot& slot);

struct ShopGoods {
    std::string text;
    u32 colour;  // of Font_DrawString
};
ShopGoods QuennaShop_Goods(const PlanShopSlot& slot);  // as they are to look: the seed may disguise traps

std::string ApQuennaShop_Summary(i32 level);  // "QUENNA SHOP: 3 LEFT, 2 IN LOGIC, ..."; empty where there is none
