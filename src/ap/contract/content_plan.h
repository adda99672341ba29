// A seed's plan: where its pads and garages lead, which checks they have, and what the goal asks for.
#pragma once
#include "ap/contract/check_names.h"
#include "ap/contract/level_pins.h"
#include "ap/contract/plan_boxes.h"
#include "ap/contract/plan_encounter.h"
#include "ap/contract/plan_goal.h"
#include "ap/contract/plan_options.h"
#include "ap/contract/plan_pad.h"
#include "ap/contract/plan_settings.h"
#include "core/id_table.h"

struct PlanPickups {                                   // pickups of one track; all three arrays are by family: weapon crates, Quenna crates, loose fruit
    std::array<i32, 3> counts{}, filled{};             // filled: pickups that the program adds; `counts` may leave them out
    std::array<std::map<i32, i64>, 3> locations = {};  // for pickups that are checks: the pickup's number in its family, from 1, to its location
};

struct ContentPlan {
    static constexpr int Pads = 27, BossCups = 4;

    std::string quotedText;      // the whole plan as a quoted JSON string; part of the room's identity
    std::vector<i64> locations;  // every location of the seed, ascending
    IdTable<CheckLabel> checkNames;

    bool vekFirst = false;  // true: if a track has a VEK Challenge and a Trophy Race, the VEK Challenge comes first and is also the Trophy Race
    PlanPadClient padClient;
    PlanQuennaShop shop;
    PlanRacers racers;
    PlanGlobalChecks globalChecks;
    PlanItemBoxes boxes;
    PlanTrackChecks trackChecks;
    PlanCapability capability;
    PlanBosses bosses;

    std::vector<PlanPackage> packages;      // at most 132; `packageIndex` of a pad, cup leg or boss race is an index of this list
    std::vector<std::string> packageTexts;  // for each package the JSON with which its track can be offered for solo seeds
    TrackRulings rulings;

    std::array<PlanPad, Pads> pads;
    std::array<PlanPad, BossCups> bossCups;  // garages 0 to 3; filled only for a boss who is met in a cup
    std::array<PlanEncounter, PlanEncounter::Count> encounters;
    PlanGoal goal;

    std::map<i64, std::vector<i64>> padChecks;                                // pad number to its locations, ascending; garages are 1000 and up
    std::array<std::map<i64, std::vector<i64>>, 3> raceChecks;                // by TrackMode: pad number to the race's locations
    std::map<i64, std::array<std::vector<i64>, PlanPad::CupLegs>> legChecks;  // pad number to the locations of each race of its cup
    std::array<std::vector<i64>, 2> zyroxChecks;              // locations that only Zyrox's first race gives, and those that only his Final Challenge gives
    std::map<std::string, PlanPickups, std::less<>> pickups;  // by track id; only tracks whose crates and fruit the seed has counted
};
