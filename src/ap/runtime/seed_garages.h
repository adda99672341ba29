// The garages of a seed's bosses: on which track each boss races, what the garage's door requires, and the texts on the sign. A garage has the number of its
// boss (BossId); 4 is Zyrox, who has two races.
#pragma once
#include "core/types.h"
#include <string>

inline constexpr i32 GarageCount = 5;

// In names of these functions "Leg" means the garage itself, not a race of a cup.
i32 ApCup_RaceTrackForLeg(i32 garage);  // level of the boss's race or of the cup's first race; -1: the seed has no such race, or a track is missing
bool ApCup_IsLegUnlocked(i32 garage);   // true if the garage can be entered; without a seed always false for garages 0 to 3
bool ApDoor_IsKeyRequirementMet();      // true if Zyrox's garage is open; despite this name, keys are only one of its requirements
bool ApBoss_IsWanted(i32 garage);       // true if a win against this boss still counts for the goal, even if the boss's check is already done
bool ApGoal_FinalOpen();                // the player has the keys, wins, gems and relics for Zyrox's second race, the Final Challenge

// How a garage's requirement is written. Sentence: "Requires: 4 Trophies (have 1)"; Count: "1 OF 4 Trophies". Zyrox's garage has the same text for both.
enum class Wording { Sentence, Count };
std::string ApBoss_RequirementText(i32 garage, Wording wording);
std::string ApText_FinalRequirement();  // all that Zyrox requires, met or not, with "\r" between the lines; if his garage is open, the race that he offers

// Texts for the garage's sign and the tracker. Empty without a seed, or if there is nothing to say.
std::string ApText_RivalName(i32 garage);      // for example "Rival: GRAND OGU"
std::string ApText_ChallengeName(i32 garage);  // for example "GRAND OGU's Challenge"
std::string ApText_BossCupName(i32 garage);
std::string ApText_KitLine(i32 garage);  // the boss's weapons, for example "Kit: Turbo Bomb"
std::string ApText_FinalChallengeRivals();
std::string ApCup_DescribeLeg(i32 garage);  // for example "Track: Malgrim Vortex" or "Boss cup: four races, won on points"
std::string ApText_RoomNoChecks();
