// What a seed says about its whole world. The reader fills it section by section; it is kept only when every one of them was right.
#pragma once
#include "ap/contract/level_pins.h"
#include "ap/contract/plan_boxes.h"
#include "ap/contract/plan_encounter.h"
#include "ap/contract/plan_goal.h"
#include "ap/contract/plan_options.h"
#include "ap/contract/plan_pad.h"
#include "ap/contract/plan_settings.h"

struct ContentPlan {
    static constexpr int Pads = 27, BossCups = 4;

    std::string text;            // the whole record, as compact JSON
    std::vector<i64> locations;  // all that can be checked, ascending

    bool vekFirst = false;  // the VEK Challenge of a track comes before its other races
    PlanPadClient padClient;
    PlanQuennaShop shop;
    PlanRacers racers;
    PlanGlobalChecks globalChecks;
    PlanItemBoxes boxes;
    PlanTrackChecks trackChecks;
    PlanCapability capability;
    PlanBosses bosses;

    std::vector<PlanPackage> packages;      // up to 132
    std::vector<std::string> packageTexts;  // each as JSON, as a race is told of it
    TrackRulings rulings;

    std::array<PlanPad, Pads> pads;
    std::array<PlanPad, BossCups> bossCups;  // of garages 0 to 3, where the boss is met in a cup
    std::array<PlanEncounter, PlanEncounter::Count> encounters;
    PlanGoal goal;

    std::map<i32, std::set<i64>> padChecks;  // what is earned from a pad; by its number, garages from 1000
    std::map<i64, i32> boostRanks;           // of checks that ask for boosts, 1 to 3
    std::set<i64> statChecks;                // that ask for better karts
};
