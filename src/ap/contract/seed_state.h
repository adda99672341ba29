// The seed that is played, with all its parts. Outside of this folder only tests use this header.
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
    std::string identity;  // seed name, team, slot and plan as one text; empty: no room is bound
    u64 generation = 0;    // changes when a room is joined or left, but not when a lost connection comes back
    u64 hash = 0;
};
struct SeedReading {      // what the server's slot data says about the seed
    i32 schema = 0;       // version of the seed's slot data; 0: there is no seed with a readable plan
    std::string refusal;  // why `SlotData_Read` refused the seed; all other members are then empty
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

void ContentPlan_ReportRejection(const std::string& reason);  // marks the seed as rejected and logs the reason; the caller must clear the plan
