// Marks for pads, doors and the boss on a hub's map. Their colours show what is closed, open or done.
#pragma once
#include "game/draw/hud/minimap.h"

void HubMap_DrawMarkers(const MapPicture& map);
