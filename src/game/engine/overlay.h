// The four kinds of level that bring data of their own: menus, races, hubs and scenes.
#pragma once
#include "core/types.h"

void Overlay_Select(i32 index);  // index: Overlay. Sets its data back to their first values, unless it is selected already
void Overlay3_Reset();
