// Data for the tracker: the pads and garages of the hubs, and their checks.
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
    bool isShared;  // true: the check can be earned at other pads or garages, too
    u32 legs = 0;   // legs of a cup in which the check can be earned, as bits; 0: no cup, or only the cup as a whole
};

enum class ActivityUse {  // what a race still offers; later values are better
    None,
    ForLetters,  // only checks for which letters must be received first
    BesideRoad,  // at present only boxes and similar objects
    OutOfLogic,  // usually checks of the race itself; none of them is known to be in logic
    InLogic
};
struct TrackerActivity {
    i32 activity;  // an Activity::Type
    i32 mode;      // TrackMode; -1: a cup, a crystal arena or a garage
    ActivityUse use;
    std::string lacks = {};  // missing letters, for example "NEEDS LETTERS V, K"; empty: none

    bool isReplay() const { return use == ActivityUse::None; }
};

enum class TrackerState { Closed, Locked, InLogic, SomeInLogic, OutOfLogic, Unknown, Done };
struct TrackerPlace {
    i32 hub;  // index in ids::Hubs
    ApEntryPlace entry;
    std::string name, subject;  // subject: the rival in a garage
    std::string wants;          // what is still required, or why the place stays closed; in words
    std::string stage;          // requirement for a pad's second stage, or the track or cup behind a garage
    i32 racerLock = -1;         // character that the pad requires; -1: none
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
// For example "VIA Red Gem Cup, LEG 2"; empty: no cup shares the check. AllSharedChecks: any shared check of the place.
inline constexpr i64 AllSharedChecks = 0;
std::string ApTracker_SharedVia(const TrackerPlace& place, i64 location = AllSharedChecks);
const TrackerActivity& ApTracker_BestActivity(const TrackerPlace& place);  // call only if the place is open
// Index of the open place that offers the player most; -1: none. `isElsewhereToo` false: only in `hub`.
i32 ApTracker_NextPlace(i32 hub, bool isElsewhereToo = true);

struct HubCounts {
    // unchecked locations; race: with those for weapons and hits; shared: those that can be earned elsewhere, too
    i32 race = 0, box = 0, letter = 0, weaponCrate = 0, quennaCrate = 0, fruit = 0, shared = 0;
};
HubCounts ApTracker_CountLeft(i32 hub);  // hub -1: all hubs together, each check once

// Asks the room for hints about the open pads of a hub. Unused at present.
void ApHint_HubPadChecks(i32 hub);
