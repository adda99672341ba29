// The boss garages of a seed: who waits there, where he races, what the door requires, and the texts on its sign. A garage has the number of its boss
// (BossId); 4 is Zyrox, who has two races.
#pragma once
#include "core/types.h"
#include <string>

inline constexpr i32 GarageCount = 5;

// In names of these functions "Leg" means the garage itself, not a race of a cup.
i32 ApCup_RaceTrackForLeg(i32 garage);  // level; -1 if the track can't be raced
bool ApCup_IsLegUnlocked(i32 garage);   // the garage is open
bool ApDoor_IsKeyRequirementMet();      // true if Zyrox's garage is open: the keys and all its other requirements are there
bool ApBoss_IsWanted(i32 garage);       // the goal still needs a win against this boss, even if another player has collected the boss's check
bool ApGoal_FinalOpen();                // all requirements for Zyrox's second race, the Final Challenge, are met

enum class Wording { Short, Long };  // examples: "Requires: 4 Trophies (have 1)" and "1 OF 4 Trophies"
std::string ApBoss_RequirementText(i32 garage, Wording wording);
std::string ApText_FinalRequirement();  // text on Zyrox's door

// Texts for the garage's sign. Empty without a seed, or if there is nothing to say.
std::string ApText_RivalName(i32 garage);      // for example "Rival: GRAND OGU"
std::string ApText_ChallengeName(i32 garage);  // for example "GRAND OGU's Challenge"
std::string ApText_BossCupName(i32 garage);
std::string ApText_KitLine(i32 garage);
std::string ApText_FinalChallengeRivals();
std::string ApCup_DescribeLeg(i32 garage);  // the track or tracks of the boss
std::string ApText_RoomNoChecks();
