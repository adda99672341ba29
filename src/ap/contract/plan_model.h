// The races and locations of a seed's plan, and what they require.
#pragma once
#include "ap/contract/plan_predicate.h"
#include <array>

struct ModelRace {
    std::vector<i32> needs;       // indexes in `ContentPlanModel::nodes`; all these conditions must hold
    std::vector<i64> afterOneOf;  // locations: the race opens when one of them is checked; empty: no such condition
    i32 racer = -1;               // RosterSlot of the racer whom the race requires; -1: any racer
    i32 opponent = -1;            // character of the boss; -1: no boss race
    i32 boost = 0;                // boosts that earlier races of the same cup require
    bool banksQuenna = false;
};
struct ModelWay {  // a race in which the check can be earned, and what the check requires besides the race
    i32 race;
    i32 boost = 0;
    bool stats = false;
    i32 need = -1;  // index of a further condition in `ContentPlanModel::nodes`; -1: none
};
struct ModelPlace {
    i64 location = 0;
    std::vector<ModelWay> ways;
    std::vector<i32> needs;     // indexes in `ContentPlanModel::nodes`: conditions besides those of the race
    bool isShop = false;        // true: bought with Quenna, so a race that gives Quenna must be open
    bool maskHelps = false;     // true: a player who has the Mask needs no boosts for the check
    bool isPlainFinish = true;  // true: the seed names no boosts for this check, and no race gives it before the finish
};
enum class ItemChain { Off, Shared, PerRacer };

struct ContentPlanModel {
    std::vector<PredicateNode> nodes;
    std::vector<ModelRace> races;
    std::vector<ModelPlace> places;  // in the order of the plan's checks
    i32 goal = -1;
    std::vector<i64> trackedItems;  // ids of items that requirements may count, ascending

    ItemChain boosts = ItemChain::Off, stats = ItemChain::Off;
    bool racersAreItems = false;
    i32 startingRacer = 0;  // RosterSlot of the racer who is unlocked from the start; only used if `racersAreItems`
};
struct HitCharacterOptions;
// Throws if the plan contradicts itself. Without `guests`, every character can be met from the start.
ContentPlanModel CompileContentPlan(const Json& plan, const HitCharacterOptions* guests = nullptr);
