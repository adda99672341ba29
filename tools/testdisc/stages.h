// Adds to a level what scenes need: the podium's place, racers, and the camera's path. Also adds the places of background sounds.
#pragma once
#include "level_objects.h"

void Stage_AddPodium(Payload& payload, At<LevelHeader> header, const Vec& middle);  // `middle`: centre of the hub; the podium is placed beside that point
void Stage_AddSoundPlaces(Payload& payload, At<LevelHeader> header, const Track& track);
std::vector<LevelObject> Stage_Cast();
void Stage_AddFlight(Payload& payload, At<LevelHeader> header);  // the camera's path around the racers of `Stage_Cast`
