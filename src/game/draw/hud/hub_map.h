// What the map of a hub shows beside the player: pads, doors and the boss, coloured by what can be done there.
#pragma once
#include "game/draw/hud/minimap.h"

void HubMap_DrawMarkers(const MapPicture& map);
