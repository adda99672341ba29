// The Quenna shop of a hub.
#pragma once
#include "menu/menu.h"

void QuennaShop_Open(ScreenLeft whenLeft);
