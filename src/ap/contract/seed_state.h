// How the seed's state changes. Only the rooms of this folder write it.
#pragma once
#include "ap/contract/content_plan.h"
#include "ap/contract/hit_character.h"
#include "ap/contract/plan_model.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/contract/trap_identities.h"
#include "ap/contract/win_logic.h"
#include <optional>

struct RoomBinding {
    std::string identity;  // seed name, team, slot and plan as one text; empty while no room is bound
    u64 generation = 0;    // grows with every other identity and is never reset
    u64 hash = 0;
};
struct SeedReading {      // what the slot data tells
    i32 schema = 0;       // 0: it brings no seed
    std::string refusal;  // why it can't be played: then the rest is empty
    SlotOptions options;
    ContentPlan plan;
    HitCharacterOptions hits;
    TrapIdentities traps;
    WinLogic logic;
    std::optional<ContentPlanModel> model;
};
struct SeedState : SeedReading {
    u32 applyGeneration = 0;
    std::string refusalText;
    RoomBinding binding;
};
extern SeedState g_seed;

void ContentPlan_ReportRejection(const std::string& reason);  // the player reads it; the plan has to be cleared besides
