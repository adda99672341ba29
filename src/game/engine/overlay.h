// The four kinds of level that bring data of their own: menus, races, hubs and scenes.
#pragma once
#include "core/types.h"

void Overlay_Select(i32 index);  // Overlay; its data starts anew, but not when it is in use already
void Overlay3_Reset();
