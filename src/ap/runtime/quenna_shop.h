// The shops of the hubs, where banked fruit buys checks. A slot of a shop sells one check.
#pragma once
#include "ap/contract/plan_options.h"
#include "core/types.h"

#include <span>
#include <string>

std::span<const PlanShopSlot> QuennaShop_Slots(i32 level);  // all slots of this hub's shop; empty without a shop or a seed

void QuennaShop_SendHints(i32 level);  // call while the shop's menu is open: asks the room once for hints about the shop's checks, if the seed allows that

enum class ShopEntry { Affordable, TooDear, NotOnSale, Sold };
ShopEntry QuennaShop_EntryState(const PlanShopSlot& slot);

struct ShopGoods {
    std::string text;
    u32 colour;  // for Font_DrawString; shows whether the item is progression, useful, a trap or a filler
};
ShopGoods QuennaShop_Goods(const PlanShopSlot& slot);  // name and colour of the slot's item as the shop shows them; the seed may disguise a trap

std::string ApQuennaShop_Summary(i32 level);  // for example "QUENNA SHOP: 3 LEFT, 2 IN LOGIC, ..."; empty without a shop or a seed
