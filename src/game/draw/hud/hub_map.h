// Marks for pads, doors and the boss on a hub's map. Drawing them also updates a sound that gets louder near a pad or the boss's door.
#pragma once
#include "game/draw/hud/minimap.h"

void HubMap_DrawMarkers(const MapPicture& map);
