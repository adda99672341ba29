// The fruit of a kart. More fruit makes the kart faster, and ten make its weapons strong.
#pragma once
#include "core/types.h"

struct Driver;

bool Kart_IsJuiced(const Driver& driver);  // true: the kart has ten fruit, so its weapons are strong

void Kart_AddFruit(Driver& driver, i32 count);   // count: below 0 takes fruit, but not while the mask protects the kart; the sum stays from 0 to 10
void Kart_LoseFruit(Driver& driver, i32 count);  // for a hit or a fall; does nothing in hubs and after the end of a race
