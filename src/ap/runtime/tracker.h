// What the tracker tells: every pad and garage of the hubs, what it asks for, what can be started there and how its checks stand. Its answers are
// those of the pads themselves and of the seed's logic, worked out anew after an item or a check.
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
    bool isShared;  // other places lead to it, too
    u32 legs = 0;   // of a cup: bits of the races in which it can be had, 0 the cup as a whole
};

enum class ActivityUse {  // the best of what is left in a race
    None,
    ForLetters,  // that have to be received first
    BesideRoad,  // boxes and the like: the race itself gives nothing
    OutOfLogic,  // or nobody knows
    InLogic
};
struct TrackerActivity {
    i32 activity;  // Activity
    i32 mode;      // TrackMode, -1 where there is only one race
    ActivityUse use;
    std::string lacks = {};  // why it can't be won yet

    bool isReplay() const { return use == ActivityUse::None; }
};

enum class TrackerState { Closed, Locked, InLogic, SomeInLogic, OutOfLogic, Unknown, Done };
struct TrackerPlace {
    i32 hub;  // 0 to 4
    ApEntryPlace entry;
    std::string name, subject;  // where it leads; who waits there, or the races of a cup
    std::string wants;          // the first thing that is missing, in words
    std::string stage;          // of a pad with two stages
    i32 racerLock = -1;         // character
    bool hasRacer = true;
    TrackerState state = TrackerState::Closed;
    std::vector<TrackerCheck> checks = {};
    std::vector<TrackerActivity> activities = {};
    CheckCounts counts = {};
    std::array<CheckCounts, CheckFamilies> families = {};

    bool isGarage() const { return entry.pad >= ids::PadNumber::Garage0; }
    bool isOpen() const { return !activities.empty(); }
};

const std::vector<TrackerPlace>& ApTracker_Places();  // of all hubs; empty without a seed
// The cup by which shared checks can be had, too: "VIA RED GEM CUP, LEG 2". Of one check, or of all that the place shares.
inline constexpr i64 AllSharedChecks = 0;
std::string ApTracker_SharedVia(const TrackerPlace& place, i64 location = AllSharedChecks);
const TrackerActivity& ApTracker_BestActivity(const TrackerPlace& place);  // of one that is open
// Where there is most to do, in this hub first, or there alone; -1 nothing is left that can be begun.
i32 ApTracker_NextPlace(i32 hub, bool isElsewhereToo = true);

struct HubCounts {
    i32 race = 0, box = 0, letter = 0, weaponCrate = 0, quennaCrate = 0, fruit = 0, shared = 0;  // that are left
};
HubCounts ApTracker_CountLeft(i32 hub);  // -1: of all hubs, each check once

// Asks the room for the hints of all open pads of a hub. Unused at present: the player gets the hints of each pad on coming near it.
void ApHint_HubPadChecks(i32 hub);
