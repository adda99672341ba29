// Marks on the map of a hub for pads, doors and the boss. The colours show what can be done there.
#pragma once
#include "game/draw/hud/minimap.h"

void HubMap_DrawMarkers(const MapPicture& map);
