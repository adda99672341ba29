// The prizes of races.
#pragma once
#include "core/types.h"
#include "game/asks/checks.h"

struct GameState;

i32 RaceReward_Bit(const GameState& game);                  // RewardBit or CheckCode of this race's prize, -1: none
i32 RaceReward_OfBoss(i32 boss);                            // RewardBit; boss: BossId
i32 RaceReward_RelicCode(const GameState& game, i32 tier);  // RewardBit or CheckCode of a relic; tier: 0 to 2
i32 RaceReward_RelicTier(const GameState& game);            // best relic that the player's time wins: 0 to 2, -1: none
// first relic that isn't won yet, 2 if all are won; codeOf: returns a relic's RewardBit or CheckCode
template <class Code> i32 RaceReward_NextRelic(Code&& codeOf) {
    i32 tier = 0;
    while (tier < 2 && RewardBit_IsDone(codeOf(tier))) ++tier;
    return tier;
}
i32 RaceReward_Model(const GameState& game);  // Model::HudSize for the last boss, whose prize isn't shown
struct RaceRewards {
    i32 codes[3], count = 0;
};
RaceRewards RaceReward_New(const GameState& game);  // prizes that are new to the player; a better relic brings the lesser ones, too
bool RaceReward_Take(const GameState& game);        // false: nothing is new to the player
