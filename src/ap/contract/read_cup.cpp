// Reads a pad's cup of four legs: one of the five Gem Cups, or one of 44 further cups (the pool).
#include "ap/contract/pad_reading.h"
#include "ap/contract/raced_tracks.h"
#include "core/ids/pad_number.h"

namespace {

// The number after the prefix is a colour for Gem Cups and a name index for the pool.
constexpr std::string_view GemPrefix = "entry/gem_cup:", PoolPrefix = "entry/cup:";

// The kind, number and catalogue row of a cup. Gem Cups and pool cups are numbered separately, so
// a number means nothing without isGem.
struct CupName {
    bool isGem;
    i32 number;
    CatalogueCup row;
};

CupName readCupName(RaceTables& races, const std::string& id) {
    const bool isGem = id.starts_with(GemPrefix);
    const std::string_view prefix = isGem ? GemPrefix : PoolPrefix;
    i32 number = 0;
    ContentPlan_Require(id.starts_with(prefix) && ContentPlan_ParseKeyNumber(std::string_view(id).substr(prefix.size()), 0, 99, number),
                        "cup entry id is not entry/cup:<name index> or entry/gem_cup:<colour>");
    // The range is tested before the insert, so an unknown number never enters the set. The sets
    // are separate: "entry/gem_cup:3" and "entry/cup:3" can both be in a seed, but each only once.
    ContentPlan_Require(number < (isGem ? GemCups : PoolCups) && (isGem ? races.gemCups : races.poolCups).insert(number).second,
                        "unknown or repeated cup name");
    // Looks up the row only after the range test, since the number selects it.
    return {isGem, number, isGem ? Catalogue_GemCup(number) : Catalogue_PoolCup(number)};
}

// The seed may rename cups other than the Gem Cups, but must not give one cup the name of another.
bool isNameOfCup(const Json& name, const CupName& cup) {
    // The cup's own name must be accepted first, because the loop over the pool below also meets
    // this cup and would refuse it.
    if (name == cup.row.name) return true;
    if (cup.isGem) return false;
    for (int gem = 0; gem < GemCups; ++gem)
        if (name == Catalogue_GemCup(gem).name) return false;
    for (int other = 0; other < PoolCups; ++other)
        if (name == Catalogue_PoolCup(other).name) return false;
    return true;
}

// Halves longer races and rounds down: 7 laps become 3, 5 become 2, 4 become 2, and 3 or fewer
// become 1.
i32 shortenedLaps(i32 laps) { return laps > 3 ? laps / 2 : 1; }

void readLegLaps(RaceTables& races, const Json& laps, PlanCupLeg& leg) {
    // At this point leg.laps still holds the track's own laps from ResolveCupLeg. They must be
    // saved before the seed's value replaces them.
    const i32 whole = leg.laps, shortened = shortenedLaps(whole);
    leg.laps = ContentPlan_ReadExactInteger(laps, 1, 7);
    ContentPlan_Require(leg.laps == whole || leg.laps == shortened, "a cup leg's laps are not its track's laps or the shortened-cup laps");
    // On a track with one lap, both lengths are 1. Such a leg doesn't show whether the seed
    // shortens its cups, so it must not decide this for the others.
    if (whole != shortened) RequireSameLegLength(races, leg.laps == shortened);
}

void readLeg(PadReading& at, const Json& json, int number, PlanCupLeg& leg) {
    ReaderTables& tables = at.tables;
    ContentPlan_CheckRecordFields(json, {"id", "track_id", "laps"});
    const std::string id = at.entryId() + "/leg:" + std::to_string(number);
    ContentPlan_Require(json.at("id") == id, "cup leg id is not <entry>/leg:<n>");
    // Replaces the whole leg, so the id and the laps have to be written afterwards. It also adds
    // the track to RaceTables, which the race below refers to.
    leg = ResolveCupLeg(tables, ContentPlan_CheckIdentityText(json.at("track_id")));
    ContentPlan_CopyRuntimeText(leg.legId, id);
    readLegLaps(tables.races, json.at("laps"), leg);
    tables.races.races.push_back({.kind = PlanRace::CupLeg,
                                  .trackId = leg.trackId,
                                  .route = {.entryId = at.entryId(), .mode = "cup", .legId = id, .encounterId = {}, .ownPadId = at.id, .award = {}}});
}

}  // namespace

void ReadCupEntry(PadReading& at) {
    ReaderTables& tables = at.tables;
    PlanPad& pad = at.pad;
    ContentPlan_CheckRecordFields(at.entry, {"id", "kind", "display_name", "legs", "roster", "field_size"});
    RequireGates(at, {{"cup", 1, PadRequirement(tables, pad.physical)}});
    const CupName cup = readCupName(tables.races, at.entryId());
    ContentPlan_Require(isNameOfCup(at.entry.at("display_name"), cup), "cup display name is not its Gem Cup or pool name");
    const std::string& name = ContentPlan_CheckIdentityText(at.entry.at("display_name"), PlanText::DisplayLabel);
    // The roster lists only the player in slot 0, while the field has eight karts.
    ContentPlan_Require(at.entry.at("roster") == Json::array({{{"role", "player"}, {"slot", 0}}}) && at.entry.at("field_size") == 8,
                        "cup roster or field size is not the Adventure field");
    const Json& legs = at.entry.at("legs");
    ContentPlan_Require(legs.is_array() && legs.size() == PlanPad::CupLegs, "a cup has exactly four legs");
    for (std::size_t leg = 0; leg < legs.size(); ++leg) readLeg(at, legs[leg], static_cast<int>(leg), pad.legs[leg]);

    pad.isCup = true;
    // Exactly one kind of number is set: a Gem Cup has index -1 and a pad number in gemPad, a pool
    // cup has its index and gemPad 0.
    pad.cupIndex = cup.isGem ? -1 : cup.number;
    pad.gemPad = cup.isGem ? ids::PadNumber::GemCup0 + cup.number : 0;
    // The legs can have different laps, and the pad as a whole shows those of the first leg.
    pad.laps = pad.legs[0].laps;
    pad.winLocation = cup.row.win;
    if (tables.hasCupSweep) pad.sweepLocation = cup.row.sweep;
    ContentPlan_CopyRuntimeText(pad.entryId, at.entryId());
    pad.ownerId = (cup.isGem ? "gem_cup:" : "cup:") + std::to_string(cup.number);
    ContentPlan_CopyRuntimeLongText(pad.displayName, name);
    pad.checkName = pad.displayName;

    // Uses the owner id set above. The names extend the cup's name as the seed gives it, so a
    // renamed cup also renames its checks.
    const auto addCheck = [&](i64 location, const char* kind, const char* text, const char* award) {
        ContentPlan_AddCheckIdentity(tables.races.checks, {.location = location,
                                                           .owner = pad.ownerId,
                                                           .kind = kind,
                                                           .displayName = name + text,
                                                           .routes = {ContentPlan_MakeRoute(at.entryId(), "cup", at.id, award)}});
    };
    addCheck(pad.winLocation, "cup", cup.isGem ? ": Gem" : ": Win", "win");
    // The sweep is a second check on the same pad and entry. Only its award tells it from the win.
    if (tables.hasCupSweep) addCheck(pad.sweepLocation, "cup_sweep", ": Win All Legs", "win_all_legs");
}
