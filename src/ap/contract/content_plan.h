// What a seed says about its whole world. The reader fills it section by section; it is kept only when every one of them was right.
#pragma once
#include "ap/contract/check_names.h"
#include "ap/contract/level_pins.h"
#include "ap/contract/plan_boxes.h"
#include "ap/contract/plan_encounter.h"
#include "ap/contract/plan_goal.h"
#include "ap/contract/plan_options.h"
#include "ap/contract/plan_pad.h"
#include "ap/contract/plan_settings.h"
#include <unordered_map>

struct PlanPickups {                                   // of a track; by family: weapon crates, Quenna crates, loose fruit
    std::array<i32, 3> counts{}, filled{};             // that the level has; that a fill adds, where the first don't hold them already
    std::array<std::map<i32, i64>, 3> locations = {};  // of those that are checks, by their ordinal
};

struct ContentPlan {
    static constexpr int Pads = 27, BossCups = 4;

    std::string quotedText;      // the whole record as compact JSON, and that as a text of JSON: it tells rooms apart
    std::vector<i64> locations;  // all that can be checked, ascending
    std::unordered_map<i64, CheckLabel> checkNames;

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

    std::map<i64, std::vector<i64>> padChecks;                                // ascending; by the pad's number, garages from 1000
    std::array<std::map<i64, std::vector<i64>>, 3> raceChecks;                // the same for each race on a pad's own track, by TrackMode
    std::map<i64, std::array<std::vector<i64>, PlanPad::CupLegs>> legChecks;  // and for each race of a cup
    std::map<std::string, PlanPickups, std::less<>> pickups;                  // by track id
};
