// The multiworld's features in the running game. Each feature is one record in its own file and one line in the list of features.cpp; the list's order is the
// order of the calls in a frame. All hooks run on the game's thread, with and without a seed, so each feature checks the conditions that it needs.
#pragma once
#include "core/types.h"

struct GameState;
struct ReceivedItem;
class StatusText;

enum class RaceKind { Unknown, Trophy, Boss, Relic, Crystal, Token };
struct FinishedRace {
    i32 track;  // level number, from `ApRace_ReportedLevel`
    i32 place;  // the player's place, from 1
    RaceKind kind;
};

enum class FrameKind {
    Usual,       // every frame, also in menus, but not while the dialog is open that joins a room for an adventure (`Adventure_IsOpening`)
    Adventure,   // like Usual, but not in arcade races, time trials and the like (`Race_IsOutsideSeed`)
    Everything,  // every frame, also during `Adventure_IsOpening`
};

struct ApFeature {
    FrameKind frames = FrameKind::Usual;
    void (*frame)(GameState& game) = nullptr;

    // called after a load, before the level has any objects, but not for a hub that the player drives on to; a restart doesn't release game memory that is
    // taken here
    void (*levelLoaded)(GameState& game) = nullptr;
    // called when karts and objects are in place, after a load or a restart, also in hubs and menus, but not when the player drives on to another hub
    void (*raceStart)(GameState& game) = nullptr;
    void (*raceEnd)(const FinishedRace& race) = nullptr;  // called once when a race of the adventure is over for the player, also a lost one
    // called when a race, a hub or a menu ends, also by a restart, but not when the player drives on to another hub; game memory taken since `raceStart` is
    // released afterwards
    void (*raceLeft)(GameState& game) = nullptr;
    void (*stateRestored)(GameState& game) = nullptr;  // a loaded save state has replaced the game's memory, so pointers into it are invalid
    void (*draw)(GameState& game) = nullptr;           // called for every picture, also in hubs and menus; draws in front of the race display

    void (*status)(StatusText& text) = nullptr;  // adds the feature's values to the status file, see status_text.h

    void (*itemsForgotten)() = nullptr;  // the room was left, or a new connection has begun, after which the room sends all items again
    void (*otherRoom)() = nullptr;       // the room was left, or a different room was joined, which can have the same seed
    // One-time effect of an item at its arrival, for example of a trap. Called at most once for each item, even across restarts of the program. Menus can be
    // open and levels can be loading.
    void (*itemEffect)(const ReceivedItem& item) = nullptr;
};

void Features_WriteStatus(StatusText& text);
void Features_OnRaceEnd(const FinishedRace& race);
void Features_OnItemsForgotten();
void Features_OnOtherRoom();
void Features_OnItemEffect(const ReceivedItem& item);
