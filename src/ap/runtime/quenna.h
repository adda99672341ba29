// Fruit in a seed: what a kart can't hold, what it brings home and what other players send go to a bank that all clients of the slot share.
#pragma once
#include "core/types.h"

bool ApQuenna_BankEnabled();  // the seed has a shop or a goal that asks for banked fruit
void ApQuenna_Receive(i32 amount);
