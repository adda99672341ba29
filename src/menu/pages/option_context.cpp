/*
 * Gathers the state of session, seed and settings into one value for the options screens.
 */
#include "menu/pages/option_context.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/death_link.h"
#include "ap/runtime/race_grants.h"
#include "ap/session/ap_session.h"
#include "menu/pages/settings_steps.h"

// The checks go from the broadest reason to the narrowest: 3 without box locations, 1 if the seed
// doesn't colour boxes by item, 2 if the colours aren't shown now.
static i32 boxMode() {  // value of OptionContext::boxMode: whether the item boxes have colours now, and if not, why
    const SlotOptions& seed = ContentPlan_Options();
    if (!seed.boxLocations) return 3;
    if (!seed.colorBoxesByItem) return 1;
    return ApSpoiler_BoxColoursShown() ? 0 : 2;
}

OptionContext Options_ContextNow() {
    OptionContext now = {
        .playsSolo = ApSession_IsSoloJobActive(), .seedLoaded = ContentPlan_IsSeedLoaded(), .difficulty = Settings_InForce(g_settings.aiDifficulty)};
    // Without a seed the fields below keep their defaults.
    if (!now.seedLoaded) return now;
    now.boxMode = boxMode();
    now.seedDeathLink = ContentPlan_Options().deathLink;
    now.seedRaceType = ContentPlan_Get().padClient.raceTypeAlways;
    now.seedSends = ApDeath_Mode().sends;
    return now;
}
