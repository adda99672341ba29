// The shop of a hub, over its picture: what it sells, what that costs, and what the player has banked.
#pragma once
#include "menu/menu.h"

void QuennaShop_Open(ScreenLeft whenLeft);
