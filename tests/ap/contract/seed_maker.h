// Makes complete valid slot data from a few switches. The seed maker must not use the program's reader, so that each can check the other.
#pragma once
#include "core/types.h"
#include <array>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <vector>

namespace seed {
using json = nlohmann::json;

enum Mode : u32 { Trophy = 1, Vek = 2, Relic = 4, EveryMode = 7 };
enum class PadRules { None, Manual, Vanilla, Randomized, NoFourKeys };

struct NamedBlock {  // a custom track with location numbers of its own, as in the program's list of such tracks
    std::string key, title;
    int block;
};

struct Seat {   // where an item box of the first package replaces a weapon crate, as in the program's own list
    int crate;  // the crate's number in its level, from 1
    std::array<i16, 3> pos;
    i16 rotY;
};

struct Bosses {
    int zyroxGoal = 1;  // win against Zyrox that the goal requires: 0 none, 1 the Challenge, 2 the Final Challenge; 3: the seed has neither
    int required = 0;   // number of garage bosses that the goal requires, 0-4; Zyrox doesn't count
    bool zyroxOptional = false;
    int finalUnlock = 0, finalCount = 0;  // finalCount: relics for the Final Challenge; finalUnlock: their tier, 0-2; 3: any one tier; 4: all tiers together
    bool finalOnVortex = false, trackShuffle = false, finalChaos = false;
    std::string requirementLevel = "standard";
    std::vector<int> cups = {};  // garages (0-3) whose boss is raced in a cup of four legs
    bool opponentShuffle = false, zyroxInPool = false, homeTracks = false;
    bool mixedGates = false;                               // true: garages may require something other than Trophies
    enum Kits { Retail, Mixed, Signature } kits = Retail;  // weapons of the garages' bosses; Retail: those of the disc
    bool composedZyrox = false;                            // true: the seed chooses the boss's weapons for Zyrox's races; false: those of the disc
};

struct Switches {
    u32 random = 1;  // varies what the other switches leave open

    int tracks = 1;                            // tracks of the disc with a pad of their own, 0-18
    int customTracks = 0;                      // custom tracks with a pad of their own
    std::vector<NamedBlock> namedBlocks = {};  // keys, titles and location numbers of the first custom tracks
    bool vortex = false;                       // true: a pad leads to Malgrim Vortex, a track that isn't on the disc
    u32 modes = Trophy;                        // races on each track with a pad: bits of `Mode`; custom tracks may support fewer
    bool vekFirst = false;
    int gemCups = 0, poolCups = 0;  // poolCups: other cups; seeds have them only with all five Gem Cups
    bool shortCups = false, cupSweeps = false, cupLegsEverywhere = false, legRungs = false;
    int arenas = 0;
    bool crystalPickups = false;
    std::optional<Bosses> bosses = {};
    PadRules padRules = PadRules::None;
    int relicsPerTier = -1;  // relics in each tier; -1: as many as Relic Races

    u32 podiumRungs = 0;  // podium checks; bits 0-4: held 1st, held 3rd, held 5th, finished on the podium, finished
    int quenna = 0;       // checks for reaching 10 Quenna in a race: 0 none, 1 a single one, 2 separate ones for the tracks
    int letters = 0, lettersPerTrack = 3;
    bool perfect = false, laps = false;
    bool itemsanity = false, hitCharacter = false;
    int boxes = 0;  // largest number of item boxes on a track, 1-50; 0: no boxes. Without `boxSpots`, tracks of the disc have 13 instead
    bool boxSpots = false, crateExclusions = false, colourBoxes = false;
    std::vector<Seat> seats = {};
    // crateSanity: at most this many weapon crates of each track are checks; quennaSanity: checks for 1 Quenna crates, 2 loose fruit, 3 both
    int crateSanity = 0, quennaSanity = 0;
    bool reviewedCrates = false;  // true: crates 2 and 5 of the first custom track are no checks, as in the program's own list
    int shopSlots = 0, shopPrices = 100, shopLogicScale = 0;
    bool shopExcluded = false;

    int boost = 0, stats = 0;  // items that improve racers: 0 none, 1 shared by all racers, 2 separate ones for each racer
    bool blueFire = false;
    int shortcuts = 0;
    bool characterUnlocks = false, removeZyrox = false;
    int startingRacer = 0, racerLocks = 0;
    int startQuenna = 0;
    bool turboGrant = false, kestraHelper = false, spoilerItems = false, surfaces = false;
    bool fixedKeys = false, fixedGems = false, fixedZyrox = false;
    bool fills = false;  // true: the first two custom tracks have no crates, so the seed adds some
    int traps = 0;       // percentage of the fillers that are traps

    // gemColours: Gem colours that the seed has; goalGems: colours that the goal requires; goalQuenna: fruit to bank
    int gemColours = 1, goalGems = 1, goalQuenna = 0;

    bool padClient = false, declaredPickups = false, declaredVenue = false, kestraMask = false, roomCompatibility = false, winLogic = true,
         trapIdentities = false;
};
Switches Smallest();  // one track with one check
Switches Richest();   // most of what a seed can have
Switches Random(u32 random);

// A requirement of a race, a check or the goal: at least `count` of something.
struct Need {
    // What is counted: copies of the items together, different items, checked locations, or `parts` that are met.
    enum Kind { Sum, Distinct, Places, OneOf } kind;
    std::vector<i64> ids;
    int count;
    std::vector<Need> parts = {};
    json term = nullptr;  // how the seed's logic writes this requirement; null: as `Draft::term` does
};
struct Race {
    std::string entry, mode, leg, encounter, pad;
    std::vector<Need> needs = {};  // all must be met
    int track = -1;
    bool fruit = false;  // true: Quenna can be collected and banked in this race
};
struct Check {
    i64 location;
    std::string kind, name;
    std::vector<int> races;                      // indices of the races that can give the check; one of them is enough; empty: a shop slot
    std::vector<Need> needs = {};                // requirements besides those of the race
    std::vector<std::vector<Need>> finish = {};  // further requirements, for example boosts: a list for each of the `races`; empty: none
    i64 fixedItem = 0;                           // item that must be at this location; 0: any
    bool plain = true;                           // true: `Place` prefers this location for items that matter for progress
};
struct Item {
    i64 id;
    int count;
    bool progress;
};

struct Made {
    json slotData;
    std::vector<Race> races;
    std::vector<Check> checks;
    std::vector<Item> pool;    // items for the locations without a fixed item, as many as these locations
    std::map<i64, int> start;  // items that the player starts with
    std::vector<Need> goal;
    bool goalNeedsBank = false;

    json& plan() { return slotData["content_plan"]; }
    json& options() { return slotData["vek_options"]; }
    std::vector<i64> locations() const;  // the locations of all `checks`, ascending
};
Made Make(const Switches& switches);

void RenewFeatures(json& plan);               // call this after a change of the plan: updates its "required_features"
std::string Digest(const std::string& text);  // SHA-256 of the text; often stands for the digest of a file that doesn't exist
}  // namespace seed
