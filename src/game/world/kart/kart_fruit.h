// The fruit of a kart.
#pragma once
#include "core/types.h"

struct Driver;

bool Kart_IsJuiced(const Driver& driver);  // true: the kart has ten fruit, which make its weapons strong

void Kart_AddFruit(Driver& driver, i32 count);   // count: below 0 takes fruit, unless a mask or the cheat for full fruit prevents that
void Kart_LoseFruit(Driver& driver, i32 count);  // does nothing in hubs and after the end of a race
