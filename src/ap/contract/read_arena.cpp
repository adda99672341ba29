// Reads a pad that leads to a crystal challenge.
#include "ap/contract/pad_reading.h"
#include "core/ids/arena.h"

namespace {

// The arena ids are consecutive, so an id minus FirstArena gives the row in the arena tables.
constexpr i32 FirstArena = ids::Level::BlastYard, LastArena = ids::Level::CellarWorks, Target = PlanPad::Crystals;

// Takes owner, name and entry from the pad, so ReadArenaEntry must set these first. A location
// that is already in use is refused with the given sentence.
void addCheck(PadReading& at, i64 location, const char* kind, const std::string& text, const std::string& award, const char* sentence) {
    const PlanPad& pad = at.pad;
    const PlanCheck check = {.location = location,
                             .owner = pad.ownerId,
                             .kind = kind,
                             .displayName = pad.displayName + ": " + text,
                             .routes = {ContentPlan_MakeRoute(pad.entryId, "crystal", at.id, award)}};
    ContentPlan_Require(at.tables.races.checks.emplace(location, check).second, sentence);
}

}  // namespace

void ReadArenaEntry(PadReading& at) {
    PlanPad& pad = at.pad;
    RequireGates(at, {{"crystal", 1, PadRequirement(at.tables, pad.physical)}});
    ContentPlan_CheckRecordFields(at.entry, {"id", "kind", "arena_id", "target", "time_limit_ticks"});
    pad.retailId = ContentPlan_ReadExactInteger(at.entry.at("arena_id"), FirstArena, LastArena);
    const auto row = static_cast<std::size_t>(pad.retailId - FirstArena);
    pad.ownerId = "arena:" + std::to_string(pad.retailId);
    // The time limit is read from the seed, but it must equal the program's own value for this
    // arena, so a seed can't change it.
    pad.timeLimitTicks = ContentPlan_ReadExactInteger(at.entry.at("time_limit_ticks"), 0, INT32_MAX);
    // The entry's id names the arena. An entry belongs to only one pad, so no arena comes twice.
    ContentPlan_Require(at.entryId() == "entry/" + pad.ownerId && at.entry.at("target") == Target && pad.timeLimitTicks == ids::CrystalTicks[row],
                        "arena identity, target or timer mismatch");
    pad.entryId = at.entryId();
    pad.displayName = pad.checkName = ids::LevelTable[static_cast<std::size_t>(pad.retailId)].title;
    pad.laps = 1;
    pad.crystalTarget = Target;
    pad.crystalLocation = ids::Loc::Arenas[row].win;
    addCheck(at, pad.crystalLocation, "crystal", "Crystal Challenge", "complete", "duplicate completion");
    // Without pickup checks the challenge has just the check for its completion, and the crystal
    // fields of the pad stay untouched.
    if (!at.tables.hasCrystalPickups) return;

    pad.crystalCount = PlanPad::Crystals;
    for (i32 crystal = 1; crystal <= pad.crystalCount; ++crystal) {
        // Crystal 7 becomes "07" in both the name and the award. It's stored at index 6 and has
        // the location crystal0 + 6.
        const std::string number = (crystal < 10 ? "0" : "") + std::to_string(crystal);
        // A reference, so the next line writes the number into the pad itself before addCheck uses
        // it.
        i64& location = pad.crystalLocations[static_cast<std::size_t>(crystal - 1)];
        location = ids::Loc::Arenas[row].crystal0 + crystal - 1;
        addCheck(at, location, "crystal_pickup", "Crystal " + number, "crystal:" + number, "duplicate pickup");
    }
}
