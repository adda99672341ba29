// What a seed changes about the scenes of the adventure.
#pragma once
#include "core/types.h"

#include <string>

// Answered in ap/runtime/seed_scenes.cpp
bool ApHub_BossSceneSpawnApplies(i32 hub);      // true: the player appears at the boss's door, for the scene in which the boss calls; hub: index in `Hubs`
void ApScene_OnSeen(i32 level, i32 sceneWord);  // called when a scene in a hub is over, unless an ending follows
std::string ApCredits_PrependSection();         // empty without a seed
bool ApScene_EndsInHub(bool hasAllSapphires);   // true in a seed: the credits lead back to a hub, even if all Sapphire Relics would open the scrapbook
