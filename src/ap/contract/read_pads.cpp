// Reads where the pads of a seed's plan lead and what they require.
#include "ap/contract/pad_reading.h"
#include "ap/contract/plan_sections.h"

namespace {

constexpr i32 GemHub = 25;
constexpr int GarageSlots = 5;

struct PadPlace {
    // Everything the catalogue says about one place, gathered so that readPad can treat normal
    // pads and garages alike. PlanSection_Pads fills it from CataloguePads for pads and through
    // placeOfGarage for garages.
    std::string id;
    i32 number, hub, keys;
    bool isGarage = false, mayBeFree = false;  // mayBeFree: the seed may leave out the requirement of Keys
};

// Garage n stands in hub 26 + n and costs n Keys, so garage 2 is expected in hub 28 behind
// "keys:2" and garage 0 is open. Without the bosses record, no garage costs Keys. The garage of
// Zyrox keeps its number of Keys but moves to GemHub.
PadPlace placeOfGarage(int garage, const PlanBosses& bosses) {
    PadPlace place = {.id = "garage:" + std::to_string(garage), .number = garage, .hub = 26 + garage, .keys = bosses.present ? garage : 0, .isGarage = true};
    if (garage == ZyroxGarage) {
        place.hub = GemHub;
        place.mayBeFree = bosses.zyroxGoal == PlanBosses::ZyroxOff || bosses.requirementLevel == BossRequirement::Chaotic;
    }
    return place;
}

const Json& recordOf(const ReaderTables& tables, const PadPlace& place) {
    const Json* record = RecordIndex_Find(tables.pads, place.id);
    ContentPlan_Require(record, "missing canonical physical pad: ", place.id);
    ContentPlan_CheckRecordFields(*record, {"id", "hub_id", "kind", "entry_id", "entrance_req", "mode_gates", "racer_lock"});
    const Json& gate = record->at("entrance_req");
    // A place that costs Keys must name exactly that number, or "free" if mayBeFree allows it. A
    // place without a cost accepts only "free". Note that place.keys keeps its number even when
    // the record says "free".
    const bool isGateRight = place.keys ? gate == "keys:" + std::to_string(place.keys) || (place.mayBeFree && gate == "free") : gate == "free";
    ContentPlan_Require(record->at("hub_id") == "hub:" + std::to_string(place.hub) && record->at("kind") == (place.isGarage ? "garage" : "normal") &&
                            isGateRight,
                        "pad hub, gate or kind mismatch");
    return *record;
}

// Returns -1 for no lock, which requireEmpty relies on. Any other result is a racer who is still
// to be unlocked: the racer that the player starts with and a Zyrox taken out of the seed are
// refused.
i32 readRacerLock(const ReaderTables& tables, const Json& lock, bool isGarage) {
    if (lock.is_null()) return -1;
    const PlanRacers& racers = tables.plan.racers;
    ContentPlan_Require(!isGarage && racers.present, "a racer lock needs Character Unlocks (the racers record)");
    const i32 racer = ContentPlan_ReadExactInteger(lock, 0, PlanRacers::Zyrox);
    ContentPlan_Require(racer != racers.startingRacer && !(racer == PlanRacers::Zyrox && racers.removePlayableZyrox),
                        "a racer lock names the starting racer, a removed Zyrox or no racer");
    return racer;
}

// A null id means an empty pad and gives a null pointer. Otherwise the id goes into races.entries,
// so a second pad with the same entry fails on the insertion. SharedChecks::requireAllUsed later
// compares the size of that set with the table of entries.
const Json* bindEntry(ReaderTables& tables, const Json& entryId, bool isGarage) {
    if (entryId.is_null()) return nullptr;
    const std::string& id = ContentPlan_CheckIdentityText(entryId);
    const Json* entry = RecordIndex_Find(tables.entries, id);
    ContentPlan_Require(!isGarage && entry && tables.races.entries.insert(id).second, "invalid or repeated pad entry");
    return entry;
}

// Garages that pass bindEntry always end here, because it refuses an entry on them. An empty place
// has no race to gate or to lock, so both must be absent.
void requireEmpty(const Json& record, i32 racerLock) {
    ContentPlan_Require(record.at("mode_gates") == Json::array(), "empty pad has mode gates");
    ContentPlan_Require(racerLock < 0, "a racer lock on a pad that opens at the start or holds no entry");
}

void readPad(ReaderTables& tables, const PadPlace& place, PlanPad& pad) {
    const Json& record = recordOf(tables, place);
    pad.physical = place.number;
    pad.hub = place.hub;
    pad.keys = place.keys;
    pad.racerLock = readRacerLock(tables, record.at("racer_lock"), place.isGarage);
    const Json* entry = bindEntry(tables, record.at("entry_id"), place.isGarage);
    if (!entry) return requireEmpty(record, pad.racerLock);

    PadReading at{.tables = tables, .record = record, .entry = *entry, .pad = pad, .id = place.id};
    const Json& kind = entry->at("kind");
    if (kind == "cup")
        ReadCupEntry(at);
    else if (kind == "crystal")
        ReadArenaEntry(at);
    else
        ReadTrackEntry(at);
    pad.hasEntry = true;
    // Reached only by pads that hold an entry, so an empty pad without a cost in Keys does not
    // count as an open one.
    if (!place.keys) tables.races.hasOpenPad = true;
}

}  // namespace

// The maps must already be sorted by PlanSection_Requirements; before that, a pad with a
// requirement would look free. That section also refuses a pad in both maps, so the order of the
// search decides nothing. Requirements of stage 2 are left to readGates.
std::string PadRequirement(const ReaderTables& tables, i32 pad) {
    for (const auto* family : {&tables.manualRequirements, &tables.stage1Requirements})
        if (const auto found = family->find(pad); found != family->end()) return found->second;
    return "free";
}

// Compares the whole array, so the number and order of the gates count as well as their values,
// and a gate with an additional field is refused.
void RequireGates(const PadReading& at, const std::vector<ModeGate>& gates) {
    Json expected = Json::array();
    for (const ModeGate& gate : gates) expected.push_back({{"mode", gate.mode}, {"stage", gate.stage}, {"requirement_id", gate.requirement}});
    ContentPlan_Require(at.record.at("mode_gates") == expected, "unsupported mode gates");
}

void PlanSection_Pads(ReaderTables& tables) {
    for (std::size_t slot = 0; slot < CataloguePads.size(); ++slot) {
        const CataloguePad& pad = CataloguePads[slot];
        readPad(tables, {.id = "pad:" + std::to_string(pad.physical), .number = pad.physical, .hub = pad.hub, .keys = pad.keys}, tables.plan.pads[slot]);
    }
    for (int garage = 0; garage < GarageSlots; ++garage) {
        // A garage has no slot in plan.pads. The temporary pad lets readPad make the same checks,
        // and only its Keys are kept, for the goal.
        PlanPad door;
        readPad(tables, placeOfGarage(garage, tables.plan.bosses), door);
        // door.keys holds the catalogue's number even if the seed left the garage open, so the
        // record itself has to be asked.
        if (garage == ZyroxGarage && RecordIndex_Find(tables.pads, "garage:4")->at("entrance_req") != "free") tables.plan.goal.zyroxKeys = door.keys;
    }
    ReadPadlessTracks(tables);
}
