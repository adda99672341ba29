// The four kinds of level that bring data of their own: menus, races, hubs and scenes.
#pragma once
#include "core/types.h"

void Overlay_Select(i32 index);  // index: Overlay. Sets the overlay's data back to the first state, unless the overlay is selected already
void Overlay3_Reset();
