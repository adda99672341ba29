// The garages of a seed's bosses.
#pragma once
#include "core/types.h"
#include <string>

inline constexpr i32 GarageCount = 5;

// `garage`: BossId. In these names "Leg" means the garage, not a race of a cup.
i32 ApCup_RaceTrackForLeg(i32 garage);  // level of the race, or of the cup's first race; -1: no race, or a track is missing
bool ApCup_IsLegUnlocked(i32 garage);   // without a seed false for garages 0 to 3
bool ApDoor_IsKeyRequirementMet();      // true: Zyrox's garage is open; in a seed this can require more than keys
bool ApBoss_IsWanted(i32 garage);       // true: a win against this boss still counts for the goal
bool ApGoal_FinalOpen();                // true: the requirements of Zyrox's second race, the Final Challenge, are met

// Sentence: "Requires: 4 Trophies (have 1)"; Count: "1 OF 4 Trophies".
enum class Wording { Sentence, Count };
std::string ApBoss_RequirementText(i32 garage, Wording wording);
std::string ApText_FinalRequirement();  // Zyrox's requirements, with "\r" between the lines; if his garage is open, the race that he offers

// Texts for the garage's sign and the tracker. Empty without a seed, or if there is nothing to say.
std::string ApText_RivalName(i32 garage);      // for example "Rival: GRAND OGU"
std::string ApText_ChallengeName(i32 garage);  // for example "GRAND OGU's Challenge"
std::string ApText_BossCupName(i32 garage);
std::string ApText_KitLine(i32 garage);  // the boss's weapons, for example "Kit: Turbo Bomb"
std::string ApText_FinalChallengeRivals();
std::string ApCup_DescribeLeg(i32 garage);  // for example "Track: Malgrim Vortex" or "Boss cup: four races, won on points"
std::string ApText_RoomNoChecks();
