// Makes complete valid slot data from a few switches. The maker follows the record's rules but shares no code with the reader, so that each can check the
// other. It doesn't need the test framework, because measurements and test servers use it, too.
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

struct NamedBlock {  // a row of the program's list of custom tracks; the maker has no such rows of its own
    std::string key, title;
    int block;
};

struct Seat {   // a row of the program's own list: place of a box that replaces a weapon crate of the first package
    int crate;  // ordinal
    std::array<i16, 3> pos;
    i16 rotY;
};

struct Bosses {
    int zyroxGoal = 1;  // wins that the goal requires: 0 none, 1 Zyrox's Challenge, 2 his Final Challenge, too; 3: he has no races
    int required = 0;   // number of bosses that the goal requires
    bool zyroxOptional = false;
    int finalUnlock = 0, finalCount = 0;  // relics for the Final Challenge; finalUnlock: a tier, 3 any single tier, 4 all together
    bool finalOnVortex = false, trackShuffle = false, finalChaos = false;
    std::string requirementLevel = "standard";
    std::vector<int> cups = {};  // garages with a cup of four legs
    bool opponentShuffle = false, zyroxInPool = false, homeTracks = false;
    bool mixedGates = false;                               // some garages require something other than Trophies
    enum Kits { Retail, Mixed, Signature } kits = Retail;  // weapons of the garages' bosses
    bool composedZyrox = false;                            // Zyrox has weapons that are not in the game
};

struct Switches {
    u32 random = 1;  // changes names, places and amounts wherever the record allows several

    // Races
    int tracks = 1;                            // tracks of the disc with a pad of their own, 0-18
    int customTracks = 0;                      // packages with a pad of their own
    std::vector<NamedBlock> namedBlocks = {};  // for the first custom tracks
    bool vortex = false;                       // Malgrim Vortex has a pad
    u32 modes = Trophy;                        // modes of every pad; a package may support fewer
    bool vekFirst = false;
    int gemCups = 0, poolCups = 0;  // pool cups only come with all five Gem Cups
    bool shortCups = false, cupSweeps = false, cupLegsEverywhere = false, legRungs = false;
    int arenas = 0;
    bool crystalPickups = false;
    std::optional<Bosses> bosses = {};
    PadRules padRules = PadRules::None;
    int relicsPerTier = -1;  // number of relics in each tier; -1: as many as relic races

    // Checks
    u32 podiumRungs = 0;  // five bits
    int quenna = 0;       // 1 one check, 2 one for each track
    int letters = 0, lettersPerTrack = 3;
    bool perfect = false, laps = false;
    bool itemsanity = false, hitCharacter = false;
    int boxes = 0;  // largest number per track, 1-50; 0: no item boxes. Without boxSpots the disc's tracks have 13
    bool boxSpots = false, crateExclusions = false, colourBoxes = false;
    std::vector<Seat> seats = {};
    int crateSanity = 0, quennaSanity = 0;  // crateSanity: weapon crates per track; quennaSanity: 1 Quenna crates, 2 loose fruit, 3 both
    bool reviewedCrates = false;            // the program's list contains the crates that the first package excludes
    int shopSlots = 0, shopPrices = 100, shopLogicScale = 0;
    bool shopExcluded = false;

    // Items
    int boost = 0, stats = 0;  // 1 one chain for all, 2 one for each racer
    bool blueFire = false;
    int shortcuts = 0;
    bool characterUnlocks = false, removeZyrox = false;
    int startingRacer = 0, racerLocks = 0;
    int startQuenna = 0;
    bool turboGrant = false, kestraHelper = false, spoilerItems = false, surfaces = false;
    bool fixedKeys = false, fixedGems = false, fixedZyrox = false;
    bool fills = false;  // the seed contains crates for tracks that have none
    int traps = 0;       // percentage of the fillers

    // The goal, besides the bosses
    int gemColours = 1, goalGems = 1, goalQuenna = 0;

    bool padClient = false, declaredPickups = false, declaredVenue = false, kestraMask = false, roomCompatibility = false, winLogic = true,
         trapIdentities = false;
};
Switches Smallest();  // one track with one check
Switches Richest();   // everything that can be combined in one seed
Switches Random(u32 random);

// A requirement of a race or a check.
struct Need {
    enum Kind { Sum, Distinct, Places, OneOf } kind;  // sum of items, different items, checked locations, or `count` of the `parts`
    std::vector<i64> ids;
    int count;
    std::vector<Need> parts = {};
    json term = nullptr;  // the term of the logic block, if it has a special one for this requirement
};
struct Race {
    std::string entry, mode, leg, encounter, pad;
    std::vector<Need> needs = {};  // all must be met
    int track = -1;
    bool fruit = false;  // Quenna can be collected and banked in this race
};
struct Check {
    i64 location;
    std::string kind, name;
    std::vector<int> races;                      // one of these races is enough; empty: a shop slot
    std::vector<Need> needs = {};                // additional requirements
    std::vector<std::vector<Need>> finish = {};  // requirements during each of the races; empty: none
    i64 fixedItem = 0;                           // item that is always at this location; 0: any
    bool plain = true;                           // no requirement besides being able to race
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
    std::vector<Item> pool;    // items for the locations without a fixed item
    std::map<i64, int> start;  // items that the player starts with
    std::vector<Need> goal;
    bool goalNeedsBank = false;

    json& plan() { return slotData["content_plan"]; }
    json& options() { return slotData["vek_options"]; }
    std::vector<i64> locations() const;  // ascending
};
Made Make(const Switches& switches);

void RenewFeatures(json& plan);               // updates "required_features" after a change
std::string Digest(const std::string& text);  // 64 hexadecimal digits for an imaginary file
}  // namespace seed
