// The inside of the seed maker: its working data, and the functions with which it writes a seed.
#pragma once
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tests/ap/contract/seed_maker.h"

namespace seed {
// Item families: 0 Trophies, 1-3 relics by tier, 4-8 tokens and 9-13 Gems by colour, 14 Keys.
inline constexpr int Families = 15, FirstRelic = 1, FirstToken = 4, FirstGem = 9, Keys = 14;
inline const i64 KeyItem = ids::Items::id(Keys);

struct Track {
    std::string id, title;
    json record;  // the track in the plan, without the members that `trackRecord` adds
    u32 offers = EveryMode;
    int level = -1;    // level on the disc; -1: the track isn't on the disc
    int package = -1;  // index in `m_packages`; -1: none
    int block = -1;    // number of the block of locations that only this track has; -1: none
    bool fruit = true;
    std::string letterNames = "VEK";
    // Location ids of the track's checks. `letterItems`: ids of the items that are the track's letters.
    i64 trophy = 0, vek = 0, perfect = 0, quenna = 0, cupLeg = 0, lap = 0;
    std::array<i64, 3> relic{}, letters{}, letterItems{};
    std::array<i64, 5> podium{};

    u32 modes = 0;  // kinds of race that the plan lists for the track: bits of `Mode`
    bool onPad = false, trophyRace = false, vekFirst = false;
};
struct Pad {
    int physical, hub, keys;
    std::string id;
    json entry = nullptr;
    std::vector<std::string> modes = {};  // modes of the pad's races, beginning with the one that opens first
    int track = -1;
    std::string stage1 = {}, stage2 = {};  // requirement ids; empty: none. All races of the pad require stage1; all but the first require stage2, too
    int lock = -1;                         // racer that the pad requires; -1: none
};

class Draft {
public:
    explicit Draft(const Switches& switches);
    Made made;

    // Call these functions in this order.
    void addPads();
    void addBosses();
    void addChecks();
    void addGoal();
    void addRules();
    void addItems();
    void addBoosts();
    void finish();  // completes the plan and puts it into the slot data
    void addOptions();
    void addLogic();

private:
    const Switches& s;
    json m_plan = json::object();
    std::vector<json> m_packages;
    std::vector<Track> m_tracks;
    std::vector<Pad> m_pads;
    json m_entries = json::array(), m_encounters = json::array(), m_checks = json::array();
    std::map<std::string, json> m_rules;  // requirements by id, for example "keys:2" or "stage1:14"
    std::map<std::string, int> m_trackOf;
    std::vector<std::string> m_bossRules;  // requirement ids of the four garages' boss races, then of Zyrox's races
    // m_bossRaces: index of each encounter's first race; m_seats: racers in the four garages, then in Zyrox's races
    std::vector<int> m_bossRaces, m_seats;
    std::array<int, Families> m_base{}, m_extra{};
    std::vector<i64> m_letterItems;
    json m_bossTerms = json::array();  // the goal's terms about garage bosses and Gems; Zyrox's races may require them, too
    i64 m_zyroxCheck = 0;              // location of the win against Zyrox that the goal requires; 0: none
    int m_legs = 0, m_relicRaces = 0, m_tierChecks = 0, m_finalCount = 0;
    bool m_guarded = false;  // true: the Relic Race on pad 17 has no checks for its tiers

    int pick(const std::string& id);  // index in `m_tracks` of the track with this id; -1: not added yet

    // Functions in seed_options.cpp
    json hitBlock() const;
    std::vector<int> bossRoster() const;
    struct Guest {
        std::vector<i64> wins;
        bool byTrack;
        int keys;  // Keys that unlock the guest if the seed has none of the `wins`; 0: Keys never do
    };
    Guest guest(int racer) const;
    json term(const Need& need) const;  // the requirement in the form that the seed's "win_logic" uses
    json terms(const std::vector<Need>& needs) const;

    // Functions in seed_tracks.cpp
    int addRetail(int level);
    int addVortex();
    int addCustom(int number);
    json package(int number, const std::string& key, u32 modes);
    void addFill(json& package, int number);
    json trackRecord(const Track& track) const;

    // Functions in seed_entries.cpp
    Pad* freePad(std::initializer_list<int> wanted);
    void addTrackEntry(int track, Pad* pad);
    void addCup(bool gem, int number, Pad* pad);
    void addArena(int number, Pad* pad);
    int legTrack();
    int legLaps(int track) const;
    int addRace(Race race);

    // Functions in seed_bosses.cpp
    json bossRecord() const;
    int venueLength(int track) const;
    json opponent(int encounter, int length) const;
    // a boss's weapons, and the places on the lap from which they are used; length: number of checkpoints on that lap, unused for Zyrox's races
    json schedule(int encounter, int length) const;
    void drawSeats();
    json bossCup(int encounter, const std::string& entry);
    json bossRace(int encounter, const std::string& entry);
    int garageKeys(int garage) const;

    // Functions in seed_checks.cpp
    using Awards = std::vector<std::pair<int, std::string>>;  // index of a race, and the award that earns the check there
    json& check(i64 location, const std::string& owner, const std::string& kind, const std::string& name, const Awards& awards);
    Awards everywhere(int track, const std::string& award, u32 padModes, bool bosses = true) const;
    void addTrackChecks(int track);
    void addLetters(int track, int race);
    struct Box {
        int number;
        i64 location = 0;
        json more = json::object();  // further members of the box's check in the plan, for example "spot"
        bool ledge = false;
    };
    std::vector<Box> boxesOnSpots(const Track& track, int number);
    std::vector<Box> boxesOnLedges(json& set);
    std::vector<Box> boxesOnCrates(const Track& track);
    void addBoxes(int track, const std::vector<int>& padRaces);
    void addLegChecks();
    void addGlobalChecks();
    void addMeeting(Check& hit, const Guest& guest) const;
    void addCrateSanity();
    void addShop();

    // Functions in seed_boosts.cpp
    int boostsOver(const Track& track) const;
    int boostsFor(const Race& race, bool withFinish) const;
    std::vector<Need> boosts(int count, const Race& race) const;
    std::vector<Need> boostsOfCheck(const json& check, const json& route, const Race& race) const;

    // Functions in seed_rules.cpp
    enum class Ask { Trophies, Token, Relics, Tokens, Gem, RelicTier, Gems, Keys, Count };
    json rule(Ask ask, int percent) const;  // returns a requirement for this percentage of the `ask` items, at least one; null: the seed has too few of them
    void addSupply();
    void addVanillaRules();
    void addDrawnRules();
    void addGarageRules();
    void addZyroxRules();

    // Functions in seed_items.cpp
    struct Row {
        i64 item;
        int base, extra, start, additional, selected;
        enum Use { Filler, Progress } use;
        int pool() const { return base + extra - start; }
    };
    std::vector<Row> m_rows;  // how many copies of each item there are; traps and the Quenna that fill the remaining locations have no rows
    std::vector<Row> ledger() const;
    int makeRoom(int places);  // lets the player start with some items until enough of the `places` are left for fillers; returns how many are left
    void addLocks();
    void addNeeds();
    std::vector<Need> needs(const json& predicate) const;
};

// Predicates for the plan's requirements. `Count` asks for copies of one item, `Sum` for copies of several items together.
json Count(i64 item, int count);
json Sum(const std::vector<i64>& items, int count);
json AllOf(const json& terms);  // a single term is returned unchanged
}  // namespace seed
