// The shop of a hub, over its picture: what it sells, what that costs, and what the player has banked.
#pragma once

struct FromScreen;
void QuennaShop_Open(void (*whenLeft)(FromScreen));
