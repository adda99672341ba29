// The bank of the multiworld, which takes the fruit that a kart can't hold.
#pragma once
#include "core/types.h"

struct Driver;

// Answered in ap/runtime/quenna.cpp
bool ApQuenna_BankEnabled();  // true: the seed has a shop, or a goal that asks for banked fruit
bool ApQuenna_BankAppliesToDriver(const Driver& driver);
void ApQuenna_SetKartFruit(Driver& driver, i32 change);  // driver: one to which the bank applies

// Answered in ap/runtime/race_checks.cpp
void ApQuenna_TenFruitCheck(const Driver& driver);  // called when a kart reaches ten fruit, which may be a check
