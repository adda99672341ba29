// What winning a race gives: trophies, tokens, relics, keys, gems and racers, or the checks that a seed has put in their place.
#pragma once
#include "core/types.h"
#include "game/asks/checks.h"

struct GameState;

i32 RaceReward_Bit(const GameState& game);                       // what winning this race gives, -1 nothing
i32 RaceReward_OfBoss(i32 boss);                                 // RewardBit of BossId
i32 RaceReward_RelicCode(const GameState& game, i32 tier);       // of one of the three relics, where the race gives them
i32 RaceReward_RelicTier(const GameState& game);                 // the best that the player's time is good for, -1 none
template <class Code> i32 RaceReward_NextRelic(Code&& codeOf) {  // the first of the three that is not won; codeOf(tier) tells its bit
    i32 tier = 0;
    while (tier < 2 && RewardBit_IsDone(codeOf(tier))) ++tier;
    return tier;
}
i32 RaceReward_Model(const GameState& game);  // how the reward looks
struct RaceRewards {
    i32 codes[3], count = 0;
};
RaceRewards RaceReward_New(const GameState& game);  // what this race has won, without what he had won already. A relic brings the lesser ones along
bool RaceReward_Take(const GameState& game);        // the player gets it; false: there was none. The last boss gives the ending, each time he is beaten
