// The fruit that a kart holds: the more, the faster it is, and ten make its weapons strong. Whatever gives or takes some does it here.
#pragma once
#include "core/types.h"

struct Driver;

bool Kart_IsJuiced(const Driver& driver);  // its weapons are strong

void Kart_AddFruit(Driver& driver, i32 count);   // below 0 takes some; nothing goes below none or over ten
void Kart_LoseFruit(Driver& driver, i32 count);  // what a hit or a fall costs: only in races
