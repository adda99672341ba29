// Whole valid slot data, made from a few switches. It is written from the rules of the record alone and shares no code with the reader, so that both
// can be held against one another. Nothing here needs the test framework: measurements and stand-in servers use it too.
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

struct NamedBlock {  // a row of the program's registry of custom tracks; the maker knows none by itself
    std::string key, title;
    int block;
};

struct Seat {   // where a box stands in place of a weapon crate of the first package; from the program's own list
    int crate;  // ordinal
    std::array<i16, 3> pos;
    i16 rotY;
};

struct Bosses {
    int zyroxGoal = 1;  // 0 races only, 1 his Challenge, 2 both, 3 he does not race
    int required = 0;   // bosses that the goal asks for
    bool zyroxOptional = false;
    int finalUnlock = 0, finalCount = 0;  // relics that the Final Challenge asks for: tier, 3 any tier, 4 all together
    bool finalOnVortex = false, trackShuffle = false, finalChaos = false;
    std::string requirementLevel = "standard";
    std::vector<int> cups = {};  // garages with a cup of four legs
    bool opponentShuffle = false, zyroxInPool = false, homeTracks = false;
    bool mixedGates = false;                               // garages ask for something else than Trophies
    enum Kits { Retail, Mixed, Signature } kits = Retail;  // what the garages attack with
    bool composedZyrox = false;                            // he has weapons of his own
};

struct Switches {
    u32 random = 1;  // other names, places and amounts where the record leaves a choice

    // Races
    int tracks = 1;                            // tracks of the disc with a pad of their own, 0-18
    int customTracks = 0;                      // packages with a pad of their own
    std::vector<NamedBlock> namedBlocks = {};  // for the first of them
    bool vortex = false;                       // Malgrim Vortex has a pad
    u32 modes = Trophy;                        // of every pad; a package may offer less
    bool vekFirst = false;
    int gemCups = 0, poolCups = 0;  // pool cups only come with all five Gem Cups
    bool shortCups = false, cupSweeps = false, cupLegsEverywhere = false, legRungs = false;
    int arenas = 0;
    bool crystalPickups = false;
    std::optional<Bosses> bosses = {};
    PadRules padRules = PadRules::None;
    int relicsPerTier = -1;  // fewer relics than relic races; -1: one for each

    // Checks
    u32 podiumRungs = 0;  // five bits
    int quenna = 0;       // 1 one check, 2 one for each track
    int letters = 0, lettersPerTrack = 3;
    bool perfect = false, laps = false;
    bool itemsanity = false, hitCharacter = false;
    int boxes = 0;  // per track, 1-50; 0: no item boxes
    bool boxSpots = false, crateExclusions = false, colourBoxes = false;
    std::vector<Seat> seats = {};
    int crateSanity = 0, quennaSanity = 0;  // weapon crates per track; 1 Quenna crates, 2 loose fruit
    bool reviewedCrates = false;            // the program lists the crates that the first package excludes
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
    bool fills = false;  // tracks whose crates come with the seed
    int traps = 0;       // percent of the filler

    // Goal, besides what the bosses ask for
    int gemColours = 1, goalGems = 1, goalQuenna = 0;

    bool padClient = false, declaredPickups = false, declaredVenue = false, kestraMask = false, roomCompatibility = false, winLogic = true,
         trapIdentities = false;
};
Switches Smallest();  // one track with one check
Switches Richest();   // everything at once that goes together
Switches Random(u32 random);

// What a race or a check asks for before it can be had.
struct Need {
    enum Kind { Sum, Distinct, Places, OneOf } kind;  // items added up, different items, checked locations, `count` of the `parts`
    std::vector<i64> ids;
    int count;
    std::vector<Need> parts = {};
    json term = nullptr;  // as the logic block says it, when it has a word of its own
};
struct Race {
    std::string entry, mode, leg, encounter, pad;
    std::vector<Need> needs = {};  // all of them
    int track = -1;
    bool fruit = false;  // Quenna are counted and banked here
};
struct Check {
    i64 location;
    std::string kind, name;
    std::vector<int> races;                      // one of them is enough; none: the shop
    std::vector<Need> needs = {};                // besides
    std::vector<std::vector<Need>> finish = {};  // what each of the races asks for on the way to it; empty: nothing
    i64 fixedItem = 0;                           // what always lies here
    bool plain = true;                           // whoever can race can have it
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
    std::vector<Item> pool;    // what lies at the checks without a fixed item
    std::map<i64, int> start;  // what the player begins with
    std::vector<Need> goal;
    bool goalNeedsBank = false;

    json& plan() { return slotData["content_plan"]; }
    json& options() { return slotData["vek_options"]; }
    std::vector<i64> locations() const;  // ascending
};
Made Make(const Switches& switches);

void RenewFeatures(json& plan);               // "required_features" after a change of the plan
std::string Digest(const std::string& text);  // 64 hexadecimal digits for a file that does not exist
}  // namespace seed
