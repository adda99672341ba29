// The shops of the hubs, where banked fruit buys checks. A slot of a shop sells one check.
#pragma once
#include "ap/contract/plan_options.h"
#include "core/types.h"

#include <span>
#include <string>

std::span<const PlanShopSlot> QuennaShop_Slots(i32 level);  // empty: the level has no shop, or no seed is played

void QuennaShop_SendHints(i32 level);  // call while the shop's menu is open

enum class ShopEntry { Affordable, TooDear, NotOnSale, Sold };
ShopEntry QuennaShop_EntryState(const PlanShopSlot& slot);

struct ShopGoods {
    std::string text;
    u32 colour;  // for `Font_DrawString`
};
ShopGoods QuennaShop_Goods(const PlanShopSlot& slot);  // the seed may disguise a trap

std::string ApQuennaShop_Summary(i32 level);  // for example "QUENNA SHOP: 3 LEFT, 2 IN LOGIC, ..."; empty without a shop or a seed
