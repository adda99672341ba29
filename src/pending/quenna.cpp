// Nobody banks fruit.
#include "game/asks/fruit_bank.h"

// No driver is ever changed here: setting fruit leaves the kart's count alone.
bool ApQuenna_BankAppliesToDriver(const Driver&) { return false; }
void ApQuenna_SetKartFruit(Driver&, i32) {}
void ApQuenna_TenFruitCheck(const Driver&) {}
