// What scenes need in a level: the place of the podium, somebody to look at, and the path of the camera.
#pragma once
#include "level_objects.h"

void Stage_AddPodium(Payload& payload, At<LevelHeader> header, const Vec& middle);        // middle: centre of the hub
void Stage_AddSoundPlaces(Payload& payload, At<LevelHeader> header, const Track& track);  // for a race track
std::vector<LevelObject> Stage_Cast();
void Stage_AddFlight(Payload& payload, At<LevelHeader> header);  // a flight around the cast
