// How the seed's state changes. Only the rooms of this folder write it.
#pragma once
#include "ap/contract/content_plan.h"
#include "ap/contract/hit_character.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/contract/trap_identities.h"
#include "ap/contract/win_logic.h"

struct RoomBinding {
    std::string identity;  // seed name, team, slot and plan as one text; empty while no room is bound
    u64 generation = 0;    // grows with every other identity and is never reset
    u64 hash = 0;
};
struct SeedState {
    u32 applyGeneration = 0;
    std::string refusalText;
    SlotOptions options;
    ContentPlan plan;
    HitCharacterOptions hits;
    TrapIdentities traps;
    WinLogic logic;
    RoomBinding binding;
};
extern SeedState g_seed;

void ContentPlan_ReportRejection(const std::string& reason);  // the player reads it; the plan has to be cleared besides
