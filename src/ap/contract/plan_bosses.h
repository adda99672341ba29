// How a seed changes the boss races: which racer is in which garage, what the garages require, and how the bosses attack.
#pragma once
#include "ap/contract/boss_kits.h"
#include <nlohmann/json_fwd.hpp>

using Json = nlohmann::json;

enum class BossRequirement { Standard, High, VeryHigh, Chaotic };
struct PlanBosses {
    static constexpr int Garages = 4, ZyroxOff = 3, ZyroxBoth = 2;
    bool present = false;
    // opponentKeys: the seed also says who the bosses are and how they attack; finalChaos: Zyrox's Final Challenge has five rivals
    bool opponentKeys = false, finalChaos = false;
    std::array<bool, Garages> cups{};
    BossRequirement requirementLevel = BossRequirement::Standard;
    i32 zyroxGoal = ZyroxOff, bossesRequired = 0;
    bool zyroxOptional = false, trackShuffle = false, repeats = false;
    i32 zyroxFinalUnlock = 0, zyroxFinalCount = 18;

    bool opponentShuffle = false, zyroxInPool = false, kitShuffle = false, gauntlet = false;
    bool allCompatible = false;  // true: the seed says how the boss attacks in Zyrox's races; false: as without a seed
    bool characterHomeTrack = false;
    bool signatureProfiles = false;
    KitIntensity intensity = KitIntensity::Standard;
    bool lossEasing = true;
};
PlanBosses ValidateBosses(const Json& bosses);

struct BossOpponent {
    i32 character = -1;
    BossKit kit;
};
inline constexpr int ZyroxGarage = 4;
// Returns the boss and the attacks that the record describes; a wrong record throws a Refusal. `venueCheckpoints`: number of checkpoints of the raced track;
// not used for Zyrox's races.
BossOpponent BossOpponent_Check(const Json& record, int garage, i32 venueCheckpoints, const PlanBosses& bosses);
