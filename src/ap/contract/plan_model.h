// The seed's plan as a map of its world: which races there are, what stands before each, and what every location asks for besides.
#pragma once
#include "ap/contract/plan_predicate.h"
#include <array>

struct ModelRace {
    std::vector<i32> needs;       // predicate nodes, all of which have to hold
    std::vector<i64> afterOneOf;  // a pad's further races open when its first is won; none: at once
    i32 racer = -1;               // RosterSlot: only he may drive it
    i32 opponent = -1;            // character of the boss who races
    i32 boost = 0;                // needed to get this far in a cup
    bool banksQuenna = false;
};
struct ModelWay {  // one race that earns a check
    i32 race;
    i32 boost = 0;
    bool stats = false;
    i32 need = -1;  // predicate node, -1: none
};
struct ModelPlace {
    i64 location = 0;
    std::vector<ModelWay> ways;
    std::vector<i32> needs;     // besides what the race asks for
    bool isShop = false;        // has no race; the bank has to be open
    bool maskHelps = false;     // instead of boosts
    bool isPlainFinish = true;  // the seed has no mark of its own for it: what the track asks of its finishers tells the boosts
};
enum class ItemChain { Off, Shared, PerRacer };

struct ContentPlanModel {
    std::vector<PredicateNode> nodes;
    std::vector<ModelRace> races;
    std::vector<ModelPlace> places;  // in the order of the plan's checks
    i32 goal = -1;
    std::vector<i64> trackedItems;  // ascending

    ItemChain boosts = ItemChain::Off, stats = ItemChain::Off;
    bool racersAreItems = false;
    i32 startingRacer = 0;  // RosterSlot
};
struct HitCharacterOptions;
// Throws what it can't make sense of. Without the guests' options everybody may be met at once.
ContentPlanModel CompileContentPlan(const Json& plan, const HitCharacterOptions* guests = nullptr);
