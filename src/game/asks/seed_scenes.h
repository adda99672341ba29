// What a seed changes about the scenes of the adventure.
#pragma once
#include "core/types.h"

#include <string>

// Answered in ap/runtime/seed_scenes.cpp
bool ApHub_BossSceneSpawnApplies(i32 hub);      // 1 to 4: its boss calls the player to his door
void ApScene_OnSeen(i32 level, i32 sceneWord);  // a scene of a hub is over
std::string ApCredits_PrependSection();         // before the names of the credits; empty without a seed
bool ApScene_EndsInHub(bool hasAllSapphires);   // after the credits, whatever was won
