// The bank of the multiworld, which takes the fruit that a kart can't hold.
#pragma once
#include "core/types.h"

struct Driver;

// Answered in ap/runtime/quenna.cpp
bool ApQuenna_BankEnabled();  // the seed has a shop, or a goal that asks for banked fruit
bool ApQuenna_BankAppliesToDriver(const Driver& driver);
void ApQuenna_SetKartFruit(Driver& driver, i32 change);  // of a kart to which the bank applies

// Answered in ap/runtime/race_checks.cpp
void ApQuenna_TenFruitCheck(const Driver& driver);  // it has just filled up: that may be a check
