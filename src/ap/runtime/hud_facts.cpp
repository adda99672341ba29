// What the race display shows of the seed.
#include "ap/contract/seed.h"
#include "ap/runtime/features.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "game/asks/fruit_bank.h"
#include "game/asks/seed_display.h"
#include "game/engine/game_state.h"
#include "tracks/registry/seed_needs.h"

static ApHudFacts s_facts;

static void gather(GameState& game) {
    s_facts = {};
    if (!ContentPlan_IsSeedLoaded()) return;
    s_facts.seedLoaded = true;
    s_facts.planBound = ContentPlan_IsBound();
    s_facts.clientTooOld = g_seedStatus.schema > SeedStatus::NewestSchema;
    s_facts.contentMissing = SeedNeeds_HasMissingTrack();
    s_facts.trophies = ApItems_CountTrophies();
    for (i32 tier = 0; tier < i32(std::size(s_facts.relics)); ++tier) s_facts.relics[tier] = ApItems_CountRelics(tier);
    s_facts.bankInForce = game.drivers[0] && ApQuenna_BankAppliesToDriver(*game.drivers[0]);
    s_facts.bankKnown = ApSession_IsQuennaShopKnown();
    s_facts.banked = ApSession_GetQuennaBanked();
    s_facts.spendable = ApSession_GetQuennaSpendable();
}

extern const ApFeature ApHudNumbers{.frame = gather};

const ApHudFacts& ApHud_Facts() { return s_facts; }
