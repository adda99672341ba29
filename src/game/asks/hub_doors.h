// What a seed changes in the hubs, such as doors, pads, trips between hubs, and the texts over garages.
#pragma once
#include "game/engine/math_types.h"
#include "game/world/hub/hub_races.h"

#include <string>

struct LevelHeader;

// Answered in ap/runtime/hub_access.cpp
bool ApDoor_IsOpen(i32 level, i32 door);
void ApDoor_ReportOpened(i32 level, i32 door);
// makes the door's reward bits in the adventure match `ApDoor_IsOpen`; does nothing without a seed
void ApDoor_MirrorProgressBits(i32 level, i32 door);

struct ApHubAccess {
    bool seedLoaded = false, trackerEnabled = false;
    i32 keys = 0;  // keys received as items
};
ApHubAccess ApHub_Access();

struct ApEntryPlace {  // a pad or garage, and the destination to which the seed has linked that place; hub: index in `Hubs`
    i32 hub, pad, dest;
};
bool ApTracker_FillEntryLocations(const ApEntryPlace& place);  // true: the player may start the race at this place

// A race that the player has chosen in the tracker. The pad or garage starts the race from any distance.
struct HubCall {
    bool isReady = false;          // the pad may start the race now
    i32 pad = -1;                  // number of the pad, or PadNumber::Garage0 + BossId for a garage; -1: no race of this hub was chosen
    HubRace race = HubRace::None;  // None: the pad or garage has only one race or cup
};

// Answered in ap/content/hub_travel.cpp
HubCall ApTracker_Call();
enum class CallAnswer { Taken, PadShut, RaceNotOffered };
bool ApTracker_AnswerCall(CallAnswer answer);  // ends the HubCall; false: no race starts

// Where the kart appears after a trip from the travel menu.
struct HubLanding {
    SVec3 position;
    i32 yaw;
};
bool ApTravel_PlaceAtSaveScreen(i32 level, HubLanding& out);  // false: the kart starts at its usual place
void ApTravel_KeepEntry(i32 level);

// Text that a seed shows over a boss's garage.
struct GarageSign {
    std::string title;    // empty: the game's own title
    std::string lines;    // separated by '\r'
    i32 character;        // character that waits in the garage
    bool isOpen, isDone;  // isDone: the boss's check is done, and the goal needs no win here
};

// Answered in ap/runtime/garage_sign.cpp
const GarageSign* GarageSign_Find(i32 boss);  // null without a seed
