// Data of the four kinds of level: menus, races, hubs and scenes.
#pragma once
#include "core/types.h"

void Overlay_Select(i32 index);  // index: ids::Overlay. Resets the data of that kind, unless the kind is selected already
void Overlay3_Reset();
