// Logs how many item boxes stand on a track, and where their places come from or why there are none.
#include "ap/contract/plan_pad.h"
#include "ap/contract/seed.h"
#include "ap/contract/slot_options.h"
#include "ap/runtime/box_placements.h"
#include "ap/runtime/item_box_plan.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/log.h"
#include "game/engine/game_state.h"

using namespace ids;

namespace {
// Two lines at most: the crate line appears only when some boxes stand on crates. The external
// file is mentioned here because it is loaded yet supplies none of these places, which a reader of
// the log could otherwise assume.
void tellSpots(i32 level, const BoxCensus& boxes) {
    if (boxes.onCrates) ApLog_Print("[AP BOX] level %d: %d of those boxes stand on filled weapon crates\n", level, boxes.onCrates);
    ApLog_Print("[AP BOX] level %d: %d of %d Item Box(es) standing at hand-placed spots from the seed%s\n", level, boxes.standing, boxes.planned,
                BoxPlacements_Get().isExternal ? "; the external ap-box-placements.json is loaded for Box Author Mode but not used for them" : "");
}

// A pad whose `boxCount` is zero gets the explanation and nothing more. If the pad has boxes but
// the census planned none, this logs nothing at all.
void tellCrates(i32 level, const PlanPad& pad, const BoxCensus& boxes) {
    if (!pad.boxCount)
        return ApLog_Print(
            "[AP BOX] level %d: custom-bytes race from pad %d has no Item Box checks (no box ids for this track, or none in this seed) -- nothing spawned\n",
            level, pad.physical);
    // `seatMask` only selects the wording; any bit set in it means that crate seats and authored
    // spots were used. The cast to long matches `%ld`.
    if (boxes.planned)
        ApLog_Print("[AP BOX] level %d: custom track on pad %d, %d of %d Item Box(es) standing %s (%ld crates)\n", level, pad.physical, boxes.standing,
                    boxes.planned, pad.seatMask ? "at crate seats and authored spots" : "on its weapon crates", long(pad.crateTotal));
}

// Called only when no box stands. The causes are tested from the most basic one: without
// placements the seed doesn't matter. For example, 12 placements and `hasClass` false give the
// last message, 12 with `hasClass` true the middle one.
void tellWhyNone(i32 level, i32 track, i32 planned, bool hasClass) {
    if (!planned)
        ApLog_Print("[AP BOX] WARNING: level %d (ap track %d) has NO placements in the live set -- no box can ever stand here\n", level, track);
    else if (hasClass)
        ApLog_Print("[AP BOX] WARNING: level %d: %d placement(s) here and this seed DOES carry box locations, yet ZERO stand -- all already checked, or the "
                    "code block and the seed disagree\n",
                    level, planned);
    else
        ApLog_Print("[AP BOX] level %d: %d placement(s) here, but this slot's seed carries no box locations at all -- itemsanity is off for this slot, so "
                    "nothing stands\n",
                    level, planned);
}

void tellPlacements(const GameState& game, const PlanPad* pad, const BoxCensus& boxes) {
    const i32 level = game.levelId, track = LevelTable[std::size_t(level)].apTrack;
    // A mismatch ends the report, since the checks are off on this track and the lines below would
    // mislead. `pad` may be null, and then there is nothing to compare. The key must end in a null
    // character because `%s` reads it through `data()`.
    if (const auto counts = pad ? BoxPlan_MismatchOn(level, *pad) : std::nullopt)
        return ApLog_Print("[AP CFG] item_box_checks: %s (LevelID %d) placement count mismatch (seed %d, native %d); item-box checks disabled on this track\n",
                           LevelTable[std::size_t(level)].key.data(), level, counts->ofSeed, counts->here);
    // Either sign is enough: the slot's options announce box locations, or the census found boxes
    // of the seed.
    const bool hasClass = ContentPlan_Options().boxLocations || boxes.ofSeed;
    ApLog_Print("[AP BOX] level %d (ap track %d): %d of %d placement(s) standing, placements from %s, seed %s\n", level, track, boxes.standing, boxes.planned,
                BoxPlacements_Get().isExternal ? "the external ap-box-placements.json" : "the built-in default",
                hasClass ? "carries the item_boxes class" : "carries NO box locations");
    if (!boxes.standing) return tellWhyNone(level, track, boxes.planned, hasClass);
    if (game.gameMode & GameMode::Relic) ApLog_WriteLine("[AP BOX] relic race uses the AP-owned crate model\n");
}
}  // namespace

// The order of the tests decides which report a track gets, and each one ends the function. The
// boss race comes first because it rules out boxes whatever the pad says.
void BoxPlan_Tell(const GameState& game, const BoxCensus& boxes) {
    const PlanPad* const pad = BoxPlan_PadOfTrack(game);
    if (BoxPlan_IsBossOnCustomTrack(game)) return ApLog_WriteLine("[AP BOX] boss race on a custom venue: no AP boxes from the retail host track\n");
    if (pad && pad->vortex) return ApLog_WriteLine("[AP BOX] Malgrim Vortex pad track: no AP boxes (host level 13 is Zyrox Outpost's box identity)\n");
    if (pad && pad->hasBoxSpotSet) return tellSpots(game.levelId, boxes);
    // `pad` can still be null here; `tellPlacements` accepts that, while `tellCrates` takes a
    // reference and so needs the test before it.
    pad && pad->packageIndex >= 0 ? tellCrates(game.levelId, *pad, boxes) : tellPlacements(game, pad, boxes);
}
