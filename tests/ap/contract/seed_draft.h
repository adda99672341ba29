// The seed maker's working data while it writes a plan. Each step provides what the next ones read; seed_maker.cpp has the order of the steps.
#pragma once
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tests/ap/contract/seed_maker.h"

namespace seed {
inline constexpr int Families = 15, FirstRelic = 1, FirstToken = 4, FirstGem = 9, Keys = 14;  // Families: number of base item families; the others: indexes
inline const i64 KeyItem = ids::Items::id(Keys);

struct Track {
    std::string id, title;
    json record;  // without the values that follow from the track's races
    u32 offers = EveryMode;
    int level = -1;    // level of a track of the disc; -1: none
    int package = -1;  // index in `packages`; -1: none
    int block = -1;
    bool fruit = true;
    std::string letterNames = "VEK";
    // Locations
    i64 trophy = 0, vek = 0, perfect = 0, quenna = 0, cupLeg = 0, lap = 0;
    std::array<i64, 3> relic{}, letters{}, letterItems{};
    std::array<i64, 5> podium{};

    u32 modes = 0;  // modes that the track's record lists
    bool onPad = false, trophyRace = false, vekFirst = false;
};
struct Pad {
    int physical, hub, keys;
    std::string id;
    json entry = nullptr;
    std::vector<std::string> modes = {};  // modes in the order of their gates
    int track = -1;
    std::string stage1 = {}, stage2 = {};  // ids of the requirements; empty: none
    int lock = -1;                         // racer that the pad requires; -1: none
};

class Draft {
public:
    explicit Draft(const Switches& switches);
    Made made;

    // Call these functions in this order.
    void addPads();  // the contents of the pads, and every race that they lead to
    void addBosses();
    void addChecks();
    void addGoal();
    void addRules();  // requirements of pads and garages
    void addItems();
    void addBoosts();  // boosts that finishes require
    void finish();     // writes all records into the plan
    void addOptions();
    void addLogic();

private:
    const Switches& s;
    json m_plan = json::object();
    std::vector<json> m_packages;
    std::vector<Track> m_tracks;
    std::vector<Pad> m_pads;
    json m_entries = json::array(), m_encounters = json::array(), m_checks = json::array();
    std::map<std::string, json> m_rules;  // requirements by id
    std::map<std::string, int> m_trackOf;
    std::vector<std::string> m_bossRules;   // id of each encounter's requirement
    std::vector<int> m_bossRaces, m_seats;  // first race of each encounter; racers of the garages and of Zyrox's race
    std::array<int, Families> m_base{}, m_extra{};
    std::vector<i64> m_letterItems;
    json m_bossTerms = json::array();  // terms of the goal; Zyrox requires them, too
    i64 m_zyroxCheck = 0;              // location of the win against Zyrox that the goal requires
    int m_legs = 0, m_relicRaces = 0, m_tierChecks = 0, m_finalCount = 0;
    bool m_guarded = false;  // the five Gems lead to a relic race without checks for its tiers

    int pick(const std::string& id);  // finds a track by its id

    // seed_options.cpp
    json hitBlock() const;
    std::vector<int> bossRoster() const;
    struct Guest {
        std::vector<i64> wins;
        bool byTrack;
        int keys;  // Keys that unlock the guest if the seed has none of these races
    };
    Guest guest(int racer) const;
    json term(const Need& need) const;  // term of the logic block
    json terms(const std::vector<Need>& needs) const;

    // seed_tracks.cpp
    int addRetail(int level);
    int addVortex();
    int addCustom(int number);
    json package(int number, const std::string& key, u32 modes);
    void addFill(json& package, int number);
    json trackRecord(const Track& track) const;

    // seed_entries.cpp
    Pad* freePad(std::initializer_list<int> wanted);
    void addTrackEntry(int track, Pad* pad);
    void addCup(bool gem, int number, Pad* pad);
    void addArena(int number, Pad* pad);
    int legTrack();
    int legLaps(int track) const;
    int addRace(Race race);

    // seed_bosses.cpp
    json bossRecord() const;
    int venueLength(int track) const;
    json opponent(int encounter, int length) const;
    json schedule(int encounter, int length) const;  // weapons, and the checkpoints from which they are used
    void drawSeats();
    json bossCup(int encounter, const std::string& entry);
    json bossRace(int encounter, const std::string& entry);
    int garageKeys(int garage) const;

    // seed_checks.cpp
    using Awards = std::vector<std::pair<int, std::string>>;  // race, and the award that earns the check there
    json& check(i64 location, const std::string& owner, const std::string& kind, const std::string& name, const Awards& awards);
    Awards everywhere(int track, const std::string& award, u32 padModes, bool bosses = true) const;
    void addTrackChecks(int track);
    void addLetters(int track, int race);
    struct Box {
        int number;
        i64 location = 0;
        json more = json::object();  // additional members of the box's check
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

    // seed_boosts.cpp
    int boostsOver(const Track& track) const;
    int boostsFor(const Race& race, bool withFinish) const;
    std::vector<Need> boosts(int count, const Race& race) const;
    std::vector<Need> boostsOfCheck(const json& check, const json& route, const Race& race) const;

    // seed_rules.cpp
    enum class Ask { Trophies, Token, Relics, Tokens, Gem, RelicTier, Gems, Keys, Count };
    json rule(Ask ask, int percent) const;  // a requirement that the available items can meet; null: none
    void addSupply();
    void addVanillaRules();
    void addDrawnRules();
    void addGarageRules();
    void addZyroxRules();

    // seed_items.cpp
    struct Row {
        i64 item;
        int base, extra, start, additional, selected;
        enum Use { Filler, Progress } use;
        int pool() const { return base + extra - start; }
    };
    std::vector<Row> m_rows;  // rows that the player should start with come first
    std::vector<Row> ledger() const;
    int makeRoom(int places);  // returns the number of remaining fillers
    void addLocks();
    void addNeeds();
    std::vector<Need> needs(const json& predicate) const;
};

json Count(i64 item, int count);  // Count and Sum return a predicate
json Sum(const std::vector<i64>& items, int count);
json AllOf(const json& terms);  // a single term is returned unchanged
}  // namespace seed
