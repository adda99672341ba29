// Adds the boss races to a test's seed, with their racers, tracks and weapons.
#include "core/ids/kart.h"
#include "tests/ap/contract/seed_draft.h"
#include <algorithm>

namespace seed {
using namespace ids;

namespace {
// Builds up to six encounters in order: 0 to 3 are the garage bosses, 4 and 5 are Zyrox's two
// races, which share garage 4 and seat 4. addBosses drives it: it draws the seats, fixes
// m_finalCount, writes the record, then adds races, an entry, an encounter and a win check per
// boss. bossRace and bossCup pick the tracks and ask opponent for the racer, whose seat must
// already be drawn. The names below are indexed by encounter number.
constexpr std::array Places{"Loony Lope Garage: Boss Race", "Grand Ogu Garage: Boss Race",     "Scaly Sal Garage: Boss Race",
                            "Dapperton Garage: Boss Race",  "Zyrox Garage: Zyrox's Challenge", "Zyrox Garage: Zyrox's Final Challenge"};

bool hasCup(const Bosses& bosses, int garage) { return std::ranges::count(bosses.cups, garage) > 0; }
}  // namespace

// Reads m_finalCount, so addBosses must compute that count before it calls this.
json Draft::bossRecord() const {
    const Bosses& b = *s.bosses;
    json record = {{"zyrox_goal", b.zyroxGoal},
                   {"bosses_required", b.required},
                   {"zyrox_1_optional", b.zyroxOptional},
                   {"zyrox_final_unlock", b.finalUnlock},
                   {"zyrox_final_count", m_finalCount},
                   {"track_shuffle", b.trackShuffle},
                   {"repeats", false},
                   {"requirement_level", b.requirementLevel},
                   {"cups", b.cups}};
    if (b.finalChaos) record["final_chaos"] = true;
    const json kit = {{"assignment", b.kits == Bosses::Mixed ? "mixed_loadouts" : "signature_profiles"}, {"intensity", "intense"}, {"loss_easing", true}};
    // The shuffle and kit fields appear only if at least one of these options is on, so a seed
    // without them keeps the short record. With kits off but another option on, "kit" is null.
    if (b.opponentShuffle || b.kits || b.composedZyrox)
        record.update({{"opponent_shuffle", b.opponentShuffle},
                       {"zyrox_in_pool", b.zyroxInPool},
                       {"kit_shuffle", b.kits != Bosses::Retail},
                       {"gauntlet", b.kits && s.gemCups == 5},
                       {"kit", b.kits ? kit : json(nullptr)},
                       {"zyrox_attack_profile", b.composedZyrox ? "all_compatible" : "retail"},
                       {"track_assignment", b.homeTracks ? "character_home_track" : "independent_track"}});
    return record;
}

// Chooses five different racers: one for each of the four garages, and one for Zyrox's races.
void Draft::drawSeats() {
    // Seats 0 to 3 belong to the garages and seat 4 to both of Zyrox's races. They start as the
    // usual bosses, and stay so without opponentShuffle, whatever zyroxInPool says.
    m_seats.clear();
    for (int boss = 0; boss < 5; ++boss) m_seats.push_back(num(CharacterOfBoss[std::size_t(boss)]));
    const Bosses& b = *s.bosses;
    if (!b.opponentShuffle) return;
    // With home tracks the four garage bosses only trade places: each garage gets the boss of the
    // next one, and garage 3 gets that of garage 0. bossRace relies on this, because it looks the
    // racer up among the bosses to find a track. Otherwise the offsets 0, 4, 8 and 12 modulo 15
    // keep the four racers different: a random value of 13 gives 13, 2, 6 and 10.
    if (b.homeTracks)
        std::rotate(m_seats.begin(), m_seats.begin() + 1, m_seats.begin() + 4);
    else
        for (int garage = 0; garage < 4; ++garage) m_seats[std::size_t(garage)] = (int(s.random) % 15 + 4 * garage) % 15;
    if (!b.zyroxInPool) return;
    if (!b.homeTracks) m_seats[1] = 15;
    // If seat 4 holds racer 15, it goes to the lowest racer without a seat. For example, garage
    // seats 0, 15, 8 and 12 leave racer 1 for seat 4. If seat 4 holds another racer, the loop does
    // nothing.
    for (int racer = 0; m_seats[4] == 15; ++racer)
        if (!std::ranges::count(m_seats, racer)) m_seats[4] = racer;
}

// Returns the number of checkpoints of a track of the disc; level: 0-17.
static int lengthOf(int level) { return std::array{103, 84, 90, 72, 110, 102, 78, 175, 160, 123, 135, 138, 167, 190, 83, 194, 121, 117}[std::size_t(level)]; }
int Draft::venueLength(int track) const {
    const Track& venue = m_tracks[std::size_t(track)];
    return venue.level >= 0 ? lengthOf(venue.level) : venue.package >= 0 ? int(m_packages[std::size_t(venue.package)]["capabilities"]["checkpoints"]) : 255;
}

// Expects an encounter of 0 to 4, because opponent folds Zyrox's second race into 4. A higher one
// would read past the end of the weapon list.
json Draft::schedule(int encounter, int length) const {
    constexpr std::array<std::array<int, 5>, 4> starts{{{0, 16, 33, 47, 70}, {0, 15, 34, 83, 93}, {0, 16, 42, 57, 70}, {0, 16, 33, 47, 70}}};
    constexpr std::array zyroxStarts{0, 16, 33, 47, 59, 64, 70, 86, 90, 95, 100, 110, 120};
    constexpr std::array weapons{Weapon::Tnt, Weapon::Potion, Weapon::Bomb, Weapon::Missile, Weapon::BossCombo0, Weapon::Shield};
    json rows = json::array();
    const auto add = [&](int checkpoint, int row) {
        // Rows alternate between two neighboring weapons of the list, starting at the encounter's
        // number, so encounter 1 switches between Potion and Bomb.
        rows.push_back({checkpoint, int(weapons[std::size_t(encounter + row % 2)]), row % 3, 0, 45 + 5 * row, 2});
    };
    // Zyrox's checkpoints are used as they stand, so `length` has no effect on his 13 rows.
    if (encounter >= 4) {
        for (int row = 0; row < int(zyroxStarts.size()); ++row) add(zyroxStarts[std::size_t(row)], row);
        return rows;
    }
    // The starts of a garage boss are checkpoints of that boss's own track and are scaled to the
    // track of this race. With 103 checkpoints at home and 205 here, start 16 becomes 204 * 16 /
    // 102 = 32. A start at or past the last home checkpoint becomes the last one here, so no row
    // lies beyond the track.
    const int home = lengthOf(LevelOfBoss[std::size_t(encounter)]);
    for (int row = 0; row < 5; ++row) {
        const int start = starts[std::size_t(encounter)][std::size_t(row)];
        add(start < home - 1 ? (length - 1) * start / (home - 1) : length - 1, row);
    }
    return rows;
}

json Draft::opponent(int encounter, int length) const {
    json racer = {{"role", "opponent"},
                  {"slot", 1},
                  {"character_id", m_seats[std::size_t(std::min(encounter, 4))]},
                  {"driving_profile", "retail"},
                  {"attack_profile", "inherited"}};
    // Garage bosses follow the kit option, while Zyrox's races follow composedZyrox. If the option
    // in question is off, the racer keeps the inherited attacks and gets no schedule.
    if (encounter < 4 ? s.bosses->kits == Bosses::Retail : !s.bosses->composedZyrox) return racer;
    racer["attack_profile"] = "composed";
    racer["schedule"] = schedule(std::min(encounter, 4), length);
    return racer;
}

// The count equals the garage's number, so garage 0 needs none and garage 3 needs three. Zyrox's
// garage needs four, unless the goal is 3 or the level is "chaotic".
int Draft::garageKeys(int garage) const {
    const bool open = !s.bosses || (garage == 4 && (s.bosses->zyroxGoal == 3 || s.bosses->requirementLevel == "chaotic"));
    return open ? 0 : garage;
}

json Draft::bossCup(int encounter, const std::string& entry) {
    const std::string pad = "garage:" + std::to_string(encounter), id = "encounter/" + pad + "/0";
    json legs = json::array();
    for (int leg = 0; leg < 4; ++leg) {
        // Four neighboring entries of a ring of 16 give a cup four different entries, and the cups
        // of other garages use other blocks. With a random value of 3, garage 1 takes entries 7 to
        // 10 and garage 3 takes 15, 0, 1 and 2.
        const int track = addRetail(LevelOfApTrack[std::size_t((4 * encounter + leg + int(s.random)) % 16)]);
        const std::string legId = entry + "/leg:" + std::to_string(leg);
        legs.push_back({{"id", legId}, {"track_id", m_tracks[std::size_t(track)].id}, {"laps", s.shortCups ? 1 : 3}});
        // Legs must be added in driving order, because boostsFor walks the races of an entry up to
        // the given leg to find what the earlier legs require.
        addRace({.entry = entry, .mode = "boss_cup", .leg = legId, .encounter = id, .pad = pad, .track = track, .fruit = true});
    }
    // One opponent serves all four legs, so its schedule uses the length of the boss's own track
    // rather than that of a leg.
    return {{"id", entry}, {"kind", "boss_cup"}, {"legs", legs}, {"opponent", opponent(encounter, lengthOf(LevelOfBoss[std::size_t(encounter)]))}};
}

json Draft::bossRace(int encounter, const std::string& entry) {
    const Bosses& b = *s.bosses;
    const int garage = std::min(encounter, 4);
    int track = -1;
    if (garage == 4)
        track = encounter == 5 && b.finalOnVortex ? addVortex() : addRetail(Level::ZyroxOutpost);
    else if (b.homeTracks)
        track = addRetail(LevelOfBoss[std::size_t(std::ranges::find(CharacterOfBoss, CharacterId(m_seats[std::size_t(garage)])) - CharacterOfBoss.begin())]);
    else if (!b.trackShuffle)
        track = addRetail(LevelOfBoss[std::size_t(garage)]);
    else if (garage == 3)
        track = addVortex();
    else if (garage == 2)
        track = int(std::ranges::find_if(m_tracks, [](const Track& t) { return t.package >= 0 && t.onPad; }) - m_tracks.begin());
    // Catches garages without a choice so far, and garage 2 if no package track is on a pad, as
    // the search then returns the list's size. The step of 5 keeps garages apart: a random value
    // of 4 gives levels 4, 9 and 14 for garages 0, 1 and 2.
    if (track < 0 || track == int(m_tracks.size())) track = addRetail((int(s.random) + 5 * garage) % 18);
    const std::string pad = "garage:" + std::to_string(garage), id = "encounter/" + pad + (encounter == 5 ? "/1" : "/0");
    addRace({.entry = entry, .mode = "boss_race", .leg = {}, .encounter = id, .pad = pad, .track = track, .fruit = m_tracks[std::size_t(track)].fruit});
    return {{"id", entry},
            {"kind", "boss_race"},
            {"track_id", m_tracks[std::size_t(track)].id},
            {"laps", 3},
            {"opponent", opponent(encounter, venueLength(track))}};
}

void Draft::addBosses() {
    if (!s.bosses) return;
    const Bosses& b = *s.bosses;
    drawSeats();
    const int relics = s.relicsPerTier < 0 ? int(std::ranges::count(made.races, "relic", &Race::mode)) : s.relicsPerTier;
    // The count may not exceed what the relics allow, unless the goal is 3. With 5 relics per
    // tier, a wish for 20 becomes 15 if finalUnlock is 4, which counts all three tiers, and 5
    // otherwise.
    m_finalCount = b.zyroxGoal == 3 ? b.finalCount : std::min(b.finalCount, b.finalUnlock == 4 ? 3 * relics : std::min(relics, 18));
    m_plan["bosses"] = bossRecord();
    const bool gemArm = s.goalGems > 0;
    // Goal 3 leaves out both of Zyrox's races.
    for (int n = 0; n < (b.zyroxGoal == 3 ? 4 : 6); ++n) {
        const int garage = std::min(n, 4);
        const std::string pad = "garage:" + std::to_string(garage), tail = pad.substr(7) + (n == 5 ? "/1" : "/0"), id = "encounter/garage:" + tail,
                          entry = "entry/boss:" + tail;
        const bool cup = n < 4 && hasCup(b, n);
        // Must come before the next line, which adds the races: the current size is the index of
        // the boss's first new race. For a cup this is its first leg.
        m_bossRaces.push_back(int(made.races.size()));
        m_entries.push_back(cup ? bossCup(n, entry) : bossRace(n, entry));
        m_bossRules.push_back(n < 4                                        ? "boss:" + std::to_string(n)
                              : n == 5                                     ? "zyrox:final"
                              : b.zyroxGoal == 1 && (b.required || gemArm) ? "zyrox:first"
                                                                           : "free");
        m_encounters.push_back({{"id", id},
                                {"pad_id", pad},
                                {"index", int(n == 5)},
                                {"entry_id", entry},
                                {"requirement_id", m_bossRules.back()},
                                {"completion_location", Loc::boss(n)}});
        const std::string kind = cup ? "boss_cup" : "boss_race";
        // A cup gets one more race for the cup as a whole, without a leg, and its win check hangs
        // on that race instead of on a leg. For a single race the index stored above is already
        // the right one.
        const int whole = cup ? addRace({.entry = entry, .mode = kind, .leg = {}, .encounter = id, .pad = pad}) : m_bossRaces.back();
        check(Loc::boss(n), id, kind, Places[std::size_t(n)], {{whole, "win"}});
        if (n < 4 && s.fixedKeys) made.checks.back().fixedItem = KeyItem;
        if (n == 4 && s.fixedZyrox) made.checks.back().fixedItem = Items::id(Items::FurtherItem);
        if (b.zyroxGoal == 1 && n == 4) m_zyroxCheck = Loc::boss(n);
        if (b.zyroxGoal == 2 && n == 5) m_zyroxCheck = Loc::boss(n);
        // Runs after the two lines that may set m_zyroxCheck, so that the goal's own check is
        // recognized in the same pass.
        if (Loc::boss(n) == m_zyroxCheck) made.checks.back().plain = false;
    }
}
}  // namespace seed
