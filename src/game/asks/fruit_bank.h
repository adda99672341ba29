// The fruit bank of a seed, which keeps collected fruit. Also the check for ten fruit.
#pragma once
#include "core/types.h"

struct Driver;

// Answered in ap/runtime/quenna.cpp
bool ApQuenna_BankEnabled();  // true: the seed has a shop or a goal for banked fruit, and the fruit cheat is off
bool ApQuenna_BankAppliesToDriver(const Driver& driver);
void ApQuenna_SetKartFruit(Driver& driver, i32 change);  // adds `change`; fruit that the kart can't hold goes to the bank

// Answered in ap/runtime/race_checks.cpp
void ApQuenna_TenFruitCheck(const Driver& driver);  // called when a player's kart reaches ten fruit, which may be a check
