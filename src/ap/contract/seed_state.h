// The seed's state and how it changes. Only this folder may write it.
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
    u64 generation = 0;    // grows whenever `identity` changes or is emptied; never reset
    u64 hash = 0;
};
struct SeedReading {      // everything read from the slot data
    i32 schema = 0;       // 0: the slot data has no seed
    std::string refusal;  // why the seed can't be played; all other members are then empty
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

void ContentPlan_ReportRejection(const std::string& reason);  // shows the reason to the player; the caller also has to clear the plan
