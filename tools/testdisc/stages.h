// What the scenes need of a level: the place of the podium, somebody to look at, and the way of the camera.
#pragma once
#include "level_objects.h"

void Stage_AddPodium(Payload& payload, At<LevelHeader> header, const Vec& middle);        // of a hub
void Stage_AddSoundPlaces(Payload& payload, At<LevelHeader> header, const Track& track);  // beside a race track
std::vector<LevelObject> Stage_Cast();
void Stage_AddFlight(Payload& payload, At<LevelHeader> header);  // around the cast
