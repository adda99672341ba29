// Data of the four kinds of level: menus, races, hubs and scenes. A kind's data are reset when the game changes to that kind.
#pragma once
#include "core/types.h"

void Overlay_Select(i32 index);  // index: kind of level (ids::Overlay). Resets the data of that kind, unless the kind is selected already
void Overlay3_Reset();
