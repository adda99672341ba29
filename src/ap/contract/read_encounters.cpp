// Reads the boss races of a seed's plan.
#include "ap/contract/admission.h"
#include "ap/contract/boss_kits.h"
#include "ap/contract/plan_sections.h"
#include "ap/contract/raced_tracks.h"
#include "core/ids/level.h"
#include "core/ids/pad_number.h"

namespace {

// Of the disc's tracks 0 to 17, the first sixteen are Trophy tracks.
constexpr i32 RaceLaps = 3, ShortLaps = 1, TrophyTracks = 16, RetailTracks = 18;
// In the order of the encounter numbers. The part before the colon is also the title of a garage's
// boss cup.
constexpr std::array<const char*, PlanEncounter::Count> CheckNames{"Loony Lope Garage: Boss Race",    "Grand Ogu Garage: Boss Race",
                                                                   "Scaly Sal Garage: Boss Race",     "Dapperton Garage: Boss Race",
                                                                   "Zyrox Garage: Zyrox's Challenge", "Zyrox Garage: Zyrox's Final Challenge"};

// A place for a boss race, of one of three kinds: a disc track sets retailId, a custom track sets
// packageIndex, and Malgrim Vortex sets isVortex and leaves both numbers at -1. The checkpoints
// decide whether a boss can use its attack there.
struct Venue {
    std::string trackId;
    i32 retailId = -1, packageIndex = -1;
    bool isVortex = false;
    i32 checkpoints = 0;
};

// Reads one encounter into its slot of the plan. The constructor derives the expected ids from the
// number, read compares the record with them and finds the entry, and then readRace or readCup
// handles the venues. Use a new reader for each encounter, in ascending order, because later
// encounters are compared with earlier ones.
class EncounterReader {
public:
    EncounterReader(ReaderTables& tables, int number)
        : m_tables(tables), m_plan(tables.plan), m_bosses(tables.plan.bosses), m_races(tables.races), m_number(number), m_garage(std::min(number, ZyroxGarage)),
          m_out(tables.plan.encounters[static_cast<std::size_t>(number)]) {
        m_pad = "garage:" + std::to_string(m_garage);
        // Zyrox's two encounters share one garage, so the last digit tells them apart: his first
        // race ends with "/0" and the final one with "/1". Each other garage has only "/0".
        const std::string place = std::to_string(m_garage) + (number == PlanEncounter::ZyroxFinal ? "/1" : "/0");
        m_out.encounterId = "encounter/garage:" + place;
        m_out.entryId = "entry/boss:" + place;
        m_out.winLocation = ids::Loc::boss(number);
    }

    void read(const Json& record) {
        checkRecord(record);
        const Json* entry = RecordIndex_Find(m_tables.entries, m_out.entryId);
        // The insert also refuses an entry that something else in the plan already uses.
        ContentPlan_Require(entry && m_races.entries.insert(m_out.entryId).second, "an encounter names no boss race entry");
        m_entry = entry;
        const bool isCup = entry->at("kind") == "boss_cup";
        ContentPlan_Require(!isZyrox() || !isCup, "Zyrox's encounters hold no boss cup");
        // The bosses record says in advance which garages hold a cup, and the entry's kind must
        // agree. Zyrox is left out, since the line above already rules out a cup for him.
        ContentPlan_Require(isZyrox() || isCup == m_bosses.cups[garage()], "boss cup garages do not match the bosses record");
        if (isCup)
            readCup();
        else
            readRace();
        // Added once for each encounter, so a boss cup has one check for the whole cup and none
        // for its legs.
        addWin(isCup ? "boss_cup" : "boss_race");
        m_races.encounterRequirements.push_back(record.at("requirement_id").get<std::string>());
        m_out.present = true;
    }

private:
    bool isZyrox() const { return m_garage == ZyroxGarage; }
    std::size_t garage() const { return static_cast<std::size_t>(m_garage); }
    bool canCarryAttack(i32 checkpoints) const { return ContentPlan_CanCarryBossAttack(m_garage, checkpoints); }

    // Seeds may count "index" within a garage or among all six encounters.
    void checkRecord(const Json& record) const {
        ContentPlan_CheckRecordFields(record, {"id", "pad_id", "index", "entry_id", "requirement_id", "completion_location"});
        // For garage 2 both 0 and 2 are accepted. Zyrox's final race may have 1 or its number
        // among all encounters.
        const Json& index = record.at("index");
        ContentPlan_Require(record.at("id") == m_out.encounterId && record.at("pad_id") == m_pad &&
                                (index == (m_number == PlanEncounter::ZyroxFinal ? 1 : 0) || index == m_number) && record.at("entry_id") == m_out.entryId &&
                                record.at("completion_location") == m_out.winLocation,
                            "encounter record does not match its garage");
    }

    // With opponentKeys the seed may choose the racer and kit, and BossOpponent_Check decides
    // whether they fit. Otherwise the racer is fixed by the encounter's number, and the seed must
    // repeat the retail opponent field for field.
    void readOpponent(i32 checkpoints, const char* sentence) {
        const Json& opponent = m_entry->at("opponent");
        if (m_bosses.opponentKeys) {
            const BossOpponent seated = BossOpponent_Check(opponent, m_garage, checkpoints, m_bosses);
            m_out.seat = seated.character;
            m_out.kit = seated.kit;
            return;
        }
        m_out.seat = num(ids::CharacterOfBoss[static_cast<std::size_t>(m_number)]);
        const Json retail = {{"role", "opponent"}, {"slot", 1}, {"character_id", m_out.seat}, {"driving_profile", "retail"}, {"attack_profile", "inherited"}};
        ContentPlan_Require(opponent == retail, sentence);
    }

    // Accepts Malgrim Vortex and ids such as "retail:7", with numbers up to 17. Custom ids are
    // refused here, so callers that allow them must use customVenue first.
    Venue parseVenue(const std::string& trackId) const {
        Venue venue = {.trackId = trackId};
        if (trackId == VortexId) {
            venue.isVortex = true;
            venue.checkpoints = VortexCheckpoints;
            return venue;
        }
        constexpr std::string_view prefix = "retail:";
        ContentPlan_Require(trackId.starts_with(prefix) &&
                                ContentPlan_ParseKeyNumber(std::string_view(trackId).substr(prefix.size()), 0, RetailTracks - 1, venue.retailId),
                            "unknown boss venue");
        venue.checkpoints = TrackCheckpoints[static_cast<std::size_t>(venue.retailId)];
        return venue;
    }

    // A custom track must also be raced elsewhere in the plan, because its record is checked there. `checkpoints` is 0 if the seed says that the track has no
    // lanes for computer karts.
    Venue customVenue(const std::string& trackId, const char* unraced) const {
        // Relies on the order of reading: the pads must have added their tracks before the
        // encounters are read.
        const auto raced = m_races.tracks.find(trackId);
        ContentPlan_Require(raced != m_races.tracks.end(), unraced);
        const PlanPackage& package = m_plan.packages[static_cast<std::size_t>(raced->second.packageIndex)];
        return {.trackId = trackId, .packageIndex = raced->second.packageIndex, .checkpoints = package.aiNav ? package.checkpoints : 0};
    }

    RacedTrack& raceOn(const Venue& venue) {
        const Json* record = RecordIndex_Find(m_tables.tracks, venue.trackId);
        ContentPlan_Require(record, "a boss venue the plan does not list");
        // Must be tested before AddRacedTrack, which would add the track and hide that nothing
        // else races it. The record of such a track wasn't checked yet, so it's checked here.
        if (!m_races.tracks.contains(venue.trackId)) requireTrophyOnly(venue, *record);
        return AddRacedTrack(m_tables, venue.trackId);
    }

    // A track that only a boss races must have a plain record: three laps, Trophy Race as its only
    // mode, and a field of eight. Custom venues don't get this far, because customVenue has
    // already found them in RaceTables.
    static void requireTrophyOnly(const Venue& venue, const Json& record) {
        const Json trophyOnly = {"trophy"};
        Json expected = {{"id", venue.trackId}, {"laps", RaceLaps}, {"modes", trophyOnly}, {"capabilities", trophyOnly}, {"field_size", 8}};
        Json given = record;
        if (venue.isVortex) {
            i32 laps = 0, relicLaps = 0;
            ContentPlan_ReadVortexLaps(given, laps, relicLaps);
            // The package id is copied from the record itself, so this comparison accepts any
            // value for it.
            expected.update({{"origin", VortexId}, {"display_name", VortexName}, {"package_id", record.at("package_id")}});
        } else {
            expected.update(
                {{"origin", "retail"}, {"retail_id", venue.retailId}, {"display_name", ids::LevelTable[static_cast<std::size_t>(venue.retailId)].title}});
        }
        ContentPlan_Require(given == expected, "a boss venue raced nowhere else is not its trophy-only record");
    }

    void addRace(const std::string& trackId, const char* mode, const std::string& legId) {
        const auto isSame = [&trackId](const PlanRace& race) { return race.trackId == trackId; };
        // Computed before the race is added, or the race would find itself. Only Zyrox's final
        // race can be a repetition, and it is one if any earlier race in the plan uses the same
        // track.
        const bool isRepetition = m_number == PlanEncounter::ZyroxFinal && std::any_of(m_races.races.begin(), m_races.races.end(), isSame);
        m_races.races.push_back(
            {.kind = PlanRace::AgainstBoss,
             .trackId = trackId,
             .route = {.entryId = m_out.entryId, .mode = mode, .legId = legId, .encounterId = m_out.encounterId, .ownPadId = m_pad, .award = {}},
             .isRepetition = isRepetition});
    }

    void addWin(const char* kind) {
        // The leg id stays empty even for a boss cup, since the win belongs to the cup as a whole.
        const CheckRoute route = {.entryId = m_out.entryId, .mode = kind, .legId = {}, .encounterId = m_out.encounterId, .ownPadId = m_pad, .award = "win"};
        ContentPlan_AddCheckIdentity(m_races.checks, {.location = m_out.winLocation,
                                                      .owner = m_out.encounterId,
                                                      .kind = kind,
                                                      .displayName = CheckNames[static_cast<std::size_t>(m_number)],
                                                      .routes = {route}});
    }

    void readRace();
    void checkGarageVenue(const Venue& venue) const;
    void checkZyroxVenue(const Venue& venue) const;
    void readCup();
    void readCupLeg(const Json& leg, std::size_t number, PlanPad& cup);
    Venue venueOfLeg(const std::string& trackId) const;

    ReaderTables& m_tables;
    ContentPlan& m_plan;
    const PlanBosses& m_bosses;
    RaceTables& m_races;
    int m_number, m_garage;
    // Refers to the slot in the plan, so each value is written there directly.
    PlanEncounter& m_out;
    std::string m_pad;
    // Null until read has found the entry. The methods for races and cups use it without a test of
    // their own.
    const Json* m_entry = nullptr;
};

void EncounterReader::readRace() {
    ContentPlan_CheckRecordFields(*m_entry, {"id", "kind", "track_id", "laps", "opponent"});
    constexpr const char* mismatch = "boss race entry does not match its garage's retail opponent";
    ContentPlan_Require(m_entry->at("kind") == "boss_race" && m_entry->at("laps") == RaceLaps, mismatch);
    // The retail opponent doesn't depend on the venue, so it can be compared before the track is
    // known, and the 0 isn't used. With opponentKeys the check needs the venue's checkpoints and
    // waits until the venue is read.
    if (!m_bosses.opponentKeys) readOpponent(0, mismatch);
    const std::string& trackId = ContentPlan_CheckIdentityText(m_entry->at("track_id"));
    Venue venue;
    // Zyrox never races on a custom track: his ids go to parseVenue, which refuses them.
    if (!isZyrox() && trackId.starts_with("custom/")) {
        ContentPlan_Require(m_bosses.trackShuffle, "a custom boss venue needs track_shuffle");
        venue = customVenue(trackId, "a custom boss venue the plan does not race");
        // Zero checkpoints mean that the track has no lanes for computer karts, so a boss couldn't
        // drive there.
        ContentPlan_Require(venue.checkpoints > 0 && canCarryAttack(venue.checkpoints), "a custom boss venue that cannot carry the boss's attack");
    } else {
        venue = parseVenue(trackId);
    }
    if (isZyrox())
        checkZyroxVenue(venue);
    else
        checkGarageVenue(venue);

    // For Zyrox the check gets 0 instead of the venue's checkpoints.
    if (m_bosses.opponentKeys) readOpponent(isZyrox() ? 0 : venue.checkpoints, mismatch);
    if (!isZyrox() && m_bosses.characterHomeTrack) {
        // Only bosses have a known home track. For other racers, this rule accepts any track of the disc.
        const auto boss = std::find(ids::CharacterOfBoss.begin(), ids::CharacterOfBoss.end(), ids::CharacterId(m_out.seat));
        // A racer's position in CharacterOfBoss selects the home track from LevelOfBoss, so the
        // two tables must have the same order.
        const bool isHome =
            boss == ids::CharacterOfBoss.end() || ids::LevelOfBoss[static_cast<std::size_t>(boss - ids::CharacterOfBoss.begin())] == venue.retailId;
        // A retailId of -1 means a custom track or Malgrim Vortex, and neither can be a home
        // track.
        ContentPlan_Require(venue.retailId >= 0 && isHome, "with character_home_track a garage's venue is not its racer's home track");
    }
    // Zyrox's first encounter was read before, so its entry id is already in the plan. Comparing
    // the whole opponent covers both the racer and the kit.
    if (m_number == PlanEncounter::ZyroxFinal) {
        const Json& first = m_tables.entries.at(m_plan.encounters[PlanEncounter::Zyrox].entryId)->at("opponent");
        ContentPlan_Require(m_entry->at("opponent") == first, "Zyrox's two encounters seat different racers or kits");
    }

    // Adds the track before the race, since later steps look up each race's track in RaceTables.
    const RacedTrack& track = raceOn(venue);
    addRace(trackId, "boss_race", {});
    m_out.trackId = trackId;
    m_out.retailId = venue.retailId;
    m_out.packageIndex = venue.packageIndex;
    m_out.vortex = venue.isVortex;
    m_out.checkpoints = venue.checkpoints;
    if (m_tables.hasLapChecks) m_out.lapLocation = track.at.lap;
    if (HasFruitCheck(m_tables, track)) m_out.quennaLocation = track.at.quenna;
}

// A custom venue meets none of these three conditions because readRace has already tested it. It
// still takes part in the comparison with earlier garages.
void EncounterReader::checkGarageVenue(const Venue& venue) const {
    if (venue.isVortex)
        ContentPlan_Require(m_bosses.trackShuffle && canCarryAttack(venue.checkpoints), "Malgrim Vortex as a garage venue needs track_shuffle");
    else if (venue.retailId >= 0 && m_bosses.trackShuffle)
        ContentPlan_Require(canCarryAttack(venue.checkpoints), "a boss venue that cannot carry the boss's attack");
    else if (venue.retailId >= 0)
        ContentPlan_Require(venue.retailId == ids::LevelOfBoss[garage()], "without track_shuffle a boss races its home track");
    // Garage 3 is compared with garages 0, 1 and 2. A garage with a boss cup has no single track
    // in its encounter, so the legs of a cup aren't compared here.
    for (int other = 0; other < m_number; ++other)
        ContentPlan_Require(m_plan.encounters[static_cast<std::size_t>(other)].trackId != venue.trackId, "boss venues repeat without repeats");
}

void EncounterReader::checkZyroxVenue(const Venue& venue) const {
    const bool isOutpost = venue.retailId == ids::Level::ZyroxOutpost;
    // The first race has a fixed venue. Only the final race can move to Malgrim Vortex.
    if (m_number == PlanEncounter::Zyrox)
        ContentPlan_Require(isOutpost, "Zyrox's Challenge races Zyrox Outpost");
    else
        ContentPlan_Require(isOutpost || venue.isVortex, "Zyrox's Final Challenge races Malgrim Vortex or Zyrox Outpost");
}

void EncounterReader::readCup() {
    ContentPlan_CheckRecordFields(*m_entry, {"id", "kind", "legs", "opponent"});
    const int home = ids::LevelOfBoss[garage()];
    // A cup has no single venue, so the opponent is checked against the boss's home track. Each
    // leg is tested separately in readCupLeg.
    readOpponent(TrackCheckpoints[static_cast<std::size_t>(home)], "boss cup entry does not match its garage's retail opponent");
    const Json& legs = m_entry->at("legs");
    ContentPlan_Require(legs.is_array() && legs.size() == PlanPad::CupLegs, "a boss cup races four legs");

    // A boss cup is stored in the form of a pad, so it has the same fields as the cups on pads,
    // including the four legs.
    PlanPad& cup = m_plan.bossCups[garage()];
    cup.physical = ids::PadNumber::Garage0 + m_garage;
    // The hubs have consecutive level ids that start with Driftwood Shore, so garage 2 belongs to
    // the hub two ids later.
    cup.hub = ids::Level::DriftwoodShore + m_garage;
    cup.hasEntry = cup.isCup = true;
    cup.winLocation = m_out.winLocation;
    cup.entryId = m_out.entryId;
    cup.ownerId = m_out.encounterId;
    const std::string_view name = CheckNames[garage()];
    // "Grand Ogu Garage: Boss Race" becomes "Grand Ogu Garage".
    cup.displayName = cup.checkName = name.substr(0, name.find(':'));
    for (std::size_t leg = 0; leg < legs.size(); ++leg) readCupLeg(legs[leg], leg, cup);
    m_out.retailId = home;
}

void EncounterReader::readCupLeg(const Json& json, std::size_t number, PlanPad& cup) {
    ContentPlan_CheckRecordFields(json, {"id", "track_id", "laps"});
    const std::string id = m_out.entryId + "/leg:" + std::to_string(number);
    const std::string& trackId = ContentPlan_CheckIdentityText(json.at("track_id"));
    // Looks only at the legs already read. For leg 2 these are legs 0 and 1.
    const bool isRepeated = std::any_of(cup.legs.begin(), cup.legs.begin() + number, [&trackId](const PlanCupLeg& leg) { return leg.trackId == trackId; });
    ContentPlan_Require(json.at("id") == id && !isRepeated, "a boss cup leg is not its garage's leg, or repeats a track");
    const i32 laps = ContentPlan_ReadExactInteger(json.at("laps"), 1, 7);
    ContentPlan_Require(laps == RaceLaps || laps == ShortLaps, "a boss cup leg races neither three laps nor the shortened-cup lap");
    // Shares its value with the cups on pads, so one seed can't have short boss cups and full pad
    // cups.
    RequireSameLegLength(m_races, laps == ShortLaps);

    const Venue venue = venueOfLeg(trackId);
    ContentPlan_Require(canCarryAttack(venue.checkpoints), "a boss cup leg that cannot carry the boss's attack");
    // Must come before ResolveCupLeg, which also adds the track but doesn't check the record of a
    // track raced nowhere else.
    raceOn(venue);
    PlanCupLeg& leg = cup.legs[number];
    // Assigns the whole leg, so its id, location and laps are set afterwards.
    leg = ResolveCupLeg(m_tables, trackId);
    leg.legId = id;
    leg.location = 0;  // only cups on pads have checks for won legs
    leg.laps = laps;
    m_out.legCheckpoints[number] = venue.checkpoints;
    addRace(trackId, "boss_cup", id);
}

Venue EncounterReader::venueOfLeg(const std::string& trackId) const {
    if (trackId.starts_with("custom/")) {
        const Venue venue = customVenue(trackId, "a custom boss cup leg the plan does not race");
        // Without navigation customVenue gives 0 checkpoints. Testing it here gives the seed's
        // author the real reason, before the general test for the boss's attack.
        ContentPlan_Require(m_plan.packages[static_cast<std::size_t>(venue.packageIndex)].aiNav, "a custom boss cup leg without AI navigation");
        return venue;
    }
    const Venue venue = parseVenue(trackId);
    // Tracks 16 and 17 are refused, although a single boss race may use them.
    ContentPlan_Require(venue.retailId < TrophyTracks, "a boss cup leg is not a Trophy track");
    return venue;
}

// Can only run after all encounters are read. Without opponentKeys the racers are the fixed ones,
// so there is nothing to compare.
void requireDifferentBosses(const ContentPlan& plan) {
    if (!plan.bosses.opponentKeys) return;
    std::set<i32> seats;
    for (const PlanEncounter& one : plan.encounters)
        if (one.present && &one != &plan.encounters[PlanEncounter::ZyroxFinal])
            ContentPlan_Require(seats.insert(one.seat).second, "two boss encounters seat the same racer");
    if (!plan.bosses.kitShuffle) return;
    // Two kits count as the same if their weapons agree row by row, even if other values of the
    // rows differ. Only the garages' kits are compared, without Zyrox's final race.
    std::set<std::array<u8, BossKit::ZyroxRows>> kits;
    for (std::size_t garage = 0; garage < PlanBosses::Garages; ++garage) {
        std::array<u8, BossKit::ZyroxRows> weapons;
        std::ranges::transform(plan.encounters[garage].kit.rows, weapons.begin(), &BossKitRow::weapon);
        ContentPlan_Require(kits.insert(weapons).second, "two boss garages carry the same kit");
    }
}

}  // namespace

void PlanSection_Encounters(ReaderTables& tables) {
    const PlanBosses& bosses = tables.plan.bosses;
    if (!bosses.present) return;
    const Json& encounters = tables.root.at("encounters");
    // Without a Zyrox goal the plan lists one encounter for each of PlanBosses::Garages, otherwise
    // it lists all six.
    const std::size_t count = bosses.zyroxGoal == PlanBosses::ZyroxOff ? PlanBosses::Garages : PlanEncounter::Count;
    ContentPlan_Require(encounters.is_array() && encounters.size() == count, "encounter count does not match the bosses record");
    // The order matters: checks for repeated venues and for Zyrox's opponent read the results of
    // earlier encounters.
    for (std::size_t number = 0; number < count; ++number) EncounterReader(tables, static_cast<int>(number)).read(encounters[number]);
    requireDifferentBosses(tables.plan);
}
