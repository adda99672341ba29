// Facts about the seed for displays and the pause menu.
#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/box_placements.h"
#include "ap/runtime/features.h"
#include "ap/runtime/item_box_plan.h"
#include "ap/runtime/needed_tracks.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/received_items.h"
#include "ap/runtime/seed_track.h"
#include "ap/session/ap_session.h"
#include "game/asks/fruit_bank.h"
#include "game/asks/seed_display.h"
#include "game/engine/game_state.h"
#include "tracks/registry/seed_needs.h"

#include <utility>

// Rebuilt by gather on each frame and handed out by reference, so a display that keeps the
// reference sees the values change under it.
static ApHudFacts s_facts;

// Keeps the last answer, since BoxPlan_DiffersFromSeed has to go through the box levels. It is
// asked again only when the plan's binding generation or the generation of the box places changes.
static bool doBoxesDiffer() {
    static u64 s_seed;
    static u32 s_places;
    static bool s_differ;
    const u64 seed = ContentPlan_GetBindingGeneration();
    const u32 places = BoxPlacements_Get().generation;
    // Both exchanges must run, so their results are stored first. Written directly into the `||`
    // below, a new seed would skip the second one, and the old places generation would cause
    // another comparison on the next call.
    const bool isSeedNew = std::exchange(s_seed, seed) != seed, arePlacesNew = std::exchange(s_places, places) != places;
    if (isSeedNew || arePlacesNew) s_differ = BoxPlan_DiffersFromSeed();
    return s_differ;
}

static void lookForTracks(const ContentPlan& plan) {
    const PlanEncounter& last = plan.encounters[PlanEncounter::ZyroxFinal];
    s_facts.contentMissing = SeedNeeds_HasMissingTrack();
    if (s_facts.contentMissing) s_facts.missingTracks = i32(NeededTracks_Get().size()) - NeededTracks_CountReady();
    s_facts.venueMissing = SeedTrack_IsVenueNeeded() && !SeedTrack_IsVenueReady();
    // A track missing elsewhere is not enough: the final encounter must be present and its own
    // track must be unavailable too.
    s_facts.finalBossLocked = (s_facts.contentMissing || s_facts.venueMissing) && last.present && !RaceEntry_HasTrack(last);
}

static void gather(GameState& game) {
    // Clearing first lets the early return leave only defaults, so nothing from an earlier seed
    // stays on display.
    s_facts = {};
    if (!ContentPlan_IsSeedLoaded()) return;
    s_facts.seedLoaded = true;
    s_facts.planBound = ContentPlan_IsBound();
    s_facts.clientTooOld = g_seedStatus.schema > SeedStatus::NewestSchema;
    if (s_facts.planBound) lookForTracks(ContentPlan_Get());
    s_facts.boxesDiffer = s_facts.planBound && doBoxesDiffer();
    s_facts.trophies = ApItems_CountTrophies();
    for (i32 tier = 0; tier < i32(std::size(s_facts.relics)); ++tier) s_facts.relics[tier] = ApItems_CountRelics(tier);
    s_facts.hasBank = ApQuenna_BankEnabled();
    s_facts.bankInForce = game.drivers[0] && ApQuenna_BankAppliesToDriver(*game.drivers[0]);
    s_facts.bankKnown = ApSession_IsQuennaShopKnown();
    s_facts.banked = ApSession_GetQuennaBanked();
    s_facts.spendable = ApSession_GetQuennaSpendable();
}

extern const ApFeature ApHudNumbers{.frame = gather};

const ApHudFacts& ApHud_Facts() { return s_facts; }
