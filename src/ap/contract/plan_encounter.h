// The races against bosses: one race or cup in each of four garages, and up to two races in Zyrox's garage.
#pragma once
#include "ap/contract/plan_bosses.h"
#include <string>

struct PlanEncounter {
    static constexpr int Count = 6, Zyrox = 4, ZyroxFinal = 5;
    bool present = false;
    std::string entryId, encounterId;
    // Track of the boss race. For a cup `trackId` is empty, `retailId` is the home track of the garage's usual boss, and `ContentPlan::bossCups` has the legs.
    std::string trackId;
    i32 retailId = -1, packageIndex = -1;
    bool vortex = false;
    i32 checkpoints = 0;
    std::array<i32, 4> legCheckpoints{};
    i32 seat = -1;  // CharacterId of the boss
    BossKit kit;
    i64 winLocation = 0, lapLocation = 0, quennaLocation = 0;  // 0: no such check
};
