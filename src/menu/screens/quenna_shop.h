// The Quenna shop of a hub: its goods, their prices, and the fruit that the player can spend.
#pragma once
#include "menu/menu.h"

void QuennaShop_Open(ScreenLeft whenLeft);
