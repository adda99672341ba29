// Data for the tracker: the pads and garages of the hubs, their requirements, the races that can be started, and the state of the checks.
#pragma once
#include "ap/runtime/entry_state.h"
#include "core/ids/pad_number.h"
#include "game/asks/hub_doors.h"

#include <array>
#include <string>
#include <vector>

namespace Activity {
enum Type : i32 { TrophyRace = 0, VekChallenge = 1, RelicRace = 2, Cup = 3, CrystalChallenge = 4, BossRace = 5 };
}

const char* ApTracker_ActivityName(i32 activity);

struct CheckCounts {
    i32 done = 0, inLogic = 0, outOfLogic = 0, unknown = 0;

    i32 total() const { return done + inLogic + outOfLogic + unknown; }
    i32 left() const { return total() - done; }
    void add(CheckState state);
};

enum class CheckFamily { Race, Box, Letter, WeaponCrate, QuennaCrate, QuennaFruit, Weapon, Hit };
inline constexpr std::size_t CheckFamilies = 8;
struct TrackerCheck {
    i64 location;
    std::string name;
    CheckFamily family;
    CheckState state;
    bool isShared;  // the check can be earned at other pads or garages, too
    u32 legs = 0;   // legs of a cup in which the check can be earned, as bits; 0: no cup, or only the cup as a whole
};

enum class ActivityUse {  // the best thing that a race still offers; later values are better
    None,
    ForLetters,  // only checks for which the player must first receive letters as items
    BesideRoad,  // only boxes and similar objects; the race itself gives nothing at present
    OutOfLogic,  // checks of the race itself, but none is known to be in logic
    InLogic
};
struct TrackerActivity {
    i32 activity;  // an Activity::Type
    i32 mode;      // TrackMode; -1: a cup, a crystal arena or a garage
    ActivityUse use;
    std::string lacks = {};  // letters that must be received before the race can be won, for example "NEEDS LETTERS V, K"; empty: none

    bool isReplay() const { return use == ActivityUse::None; }
};

enum class TrackerState { Closed, Locked, InLogic, SomeInLogic, OutOfLogic, Unknown, Done };
struct TrackerPlace {
    i32 hub;  // index in ids::Hubs
    ApEntryPlace entry;
    std::string name, subject;  // name: where a pad leads, or the boss's race; subject: the rival in a garage
    std::string wants;          // what is still required, or why the place stays closed; in words
    std::string stage;          // requirement for a pad's second stage, or the track of a garage's race
    i32 racerLock = -1;         // character that the pad requires; -1 none
    bool hasRacer = true;
    TrackerState state = TrackerState::Closed;
    std::vector<TrackerCheck> checks = {};
    std::vector<TrackerActivity> activities = {};
    CheckCounts counts = {};
    std::array<CheckCounts, CheckFamilies> families = {};

    bool isGarage() const { return entry.pad >= ids::PadNumber::Garage0; }
    bool isOpen() const { return !activities.empty(); }
};

const std::vector<TrackerPlace>& ApTracker_Places();  // pads and garages of all hubs; empty without a seed
// ApTracker_SharedVia returns a text about a cup in which the place's check at `location` can be earned, too, for example "VIA Red Gem Cup, LEG 2"; empty:
// there is no such cup. AllSharedChecks: any shared check of the place.
inline constexpr i64 AllSharedChecks = 0;
std::string ApTracker_SharedVia(const TrackerPlace& place, i64 location = AllSharedChecks);
const TrackerActivity& ApTracker_BestActivity(const TrackerPlace& place);  // the place's race that offers the player most; call only if the place is open
// Index in `ApTracker_Places` of the open place that offers the player most, in any hub that the player can reach; `isElsewhereToo` false: only in `hub`. In a
// tie garages come first, then places of `hub`. -1: no place offers anything.
i32 ApTracker_NextPlace(i32 hub, bool isElsewhereToo = true);

struct HubCounts {
    // numbers of unchecked locations; race: also those for weapons and hits; shared: how many of all these can be earned at other places, too
    i32 race = 0, box = 0, letter = 0, weaponCrate = 0, quennaCrate = 0, fruit = 0, shared = 0;
};
HubCounts ApTracker_CountLeft(i32 hub);  // hub -1: all hubs together, each check once

// Asks the room for hints about the open pads of a hub. Unused at present.
void ApHint_HubPadChecks(i32 hub);
