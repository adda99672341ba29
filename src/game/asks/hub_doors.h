// Doors and pads of the hubs as the multiworld knows them.
#pragma once
#include "game/engine/math_types.h"
#include "game/world/hub/hub_races.h"

#include <string>

struct LevelHeader;

// Answered in ap/runtime/hub_access.cpp
bool ApDoor_IsOpen(i32 level, i32 door);
void ApDoor_ReportOpened(i32 level, i32 door);
void ApDoor_MirrorProgressBits(i32 level, i32 door);  // its state becomes the game's own

struct ApHubAccess {
    bool seedLoaded = false, trackerEnabled = false;
    i32 keys = 0;  // received
};
ApHubAccess ApHub_Access();

struct ApEntryPlace {  // a pad of a hub, and what the seed has put behind it
    i32 hub, pad, dest;
};
bool ApTracker_FillEntryLocations(const ApEntryPlace& place);  // true: the entry is there and open

// A race that the player has chosen in the tracker: its pad takes him wherever he stands.
struct HubCall {
    bool isReady = false;          // the pad may take him now
    i32 pad = -1;                  // of this hub; garages from PadNumber::Garage0 on
    HubRace race = HubRace::None;  // None: the pad has one only, or asks
};

// Answered in ap/content/hub_travel.cpp
HubCall ApTracker_Call();
enum class CallAnswer { Taken, PadShut, RaceNotOffered };
bool ApTracker_AnswerCall(CallAnswer answer);  // ends it. False: he doesn't race

// The trip of the travel menu ends before the hub's save point, unless a boss or a door wants the player elsewhere.
struct HubLanding {
    SVec3 position;
    i32 yaw;
};
bool ApTravel_PlaceAtSaveScreen(i32 level, HubLanding& out);  // false: nobody travels here
void ApTravel_KeepEntry(i32 level);

// What a seed writes over a boss's garage.
struct GarageSign {
    std::string title;    // empty: the game's own
    std::string lines;    // below it, '\r' between them
    i32 character;        // who waits there
    bool isOpen, isDone;  // isDone: nothing is left to win from him
};

// Answered in ap/runtime/garage_sign.cpp
const GarageSign* GarageSign_Find(i32 boss);  // BossId; null: the game's own rules hold
