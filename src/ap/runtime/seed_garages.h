// The garages of the bosses as a seed has them: who waits there and where he races, what the door asks for, and what stands on its sign.
// A garage is told by the BossId of its boss, 4 is Zyrox with both of his races.
#pragma once
#include "core/types.h"
#include <string>

inline constexpr i32 GarageCount = 5;

// "Leg" is the garage itself in these names, not one race of a cup.
i32 ApCup_RaceTrackForLeg(i32 garage);  // level; -1 when it can't be raced
bool ApCup_IsLegUnlocked(i32 garage);   // the garage is open
bool ApDoor_IsKeyRequirementMet();      // Zyrox's garage is open: keys, and all else that it asks for
bool ApBoss_IsWanted(i32 garage);       // beaten, by the goal: also when his check is done
bool ApGoal_FinalOpen();                // his Final Challenge: all that the goal and the seed ask for is there

enum class Wording { Short, Long };  // "Requires: 4 Trophies (have 1)", "1 OF 4 Trophies"
std::string ApBoss_RequirementText(i32 garage, Wording wording);
std::string ApText_FinalRequirement();  // lines of Zyrox's door

// On the sign. Empty without a seed, or where there is nothing to tell.
std::string ApText_RivalName(i32 garage);      // "Rival: Grand Ogu"
std::string ApText_ChallengeName(i32 garage);  // "Grand Ogu's Challenge"
std::string ApText_BossCupName(i32 garage);
std::string ApText_KitLine(i32 garage);
std::string ApText_FinalChallengeRivals();
std::string ApCup_DescribeLeg(i32 garage);  // where he races
std::string ApText_RoomNoChecks();
