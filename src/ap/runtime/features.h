// What the multiworld does while the game runs. Each feature is one record, defined in the feature's own file, and a line in the list of features.cpp;
// the order of that list is the order of the tick. All hooks run on the game's thread, with a seed or without: a feature asks for what it needs.
#pragma once
#include "core/types.h"

struct GameState;
struct ReceivedItem;
class StatusText;

enum class RaceKind { Unknown, Trophy, Boss, Relic, Crystal, Token };
struct FinishedRace {
    i32 track;  // as ApRace_ReportedLevel tells it
    i32 place;  // of the player, from 1
    RaceKind kind;
};

enum class FrameKind {
    Usual,       // every frame, menus included, but not while a saved adventure is opened
    Adventure,   // the same, but not in races that have nothing to do with a seed (Race_IsOutsideSeed)
    Everything,  // while a saved adventure is opened, too
};

struct ApFeature {
    FrameKind frames = FrameKind::Usual;
    void (*frame)(GameState& game) = nullptr;

    void (*levelLoaded)(GameState& game) = nullptr;       // nothing stands there yet; the game's memory that is taken here lasts until the next load
    void (*raceStart)(GameState& game) = nullptr;         // karts and objects stand; after every restart, too, and in hubs and menus
    void (*raceEnd)(const FinishedRace& race) = nullptr;  // once, in an adventure, when the player is in
    void (*raceLeft)(GameState& game) = nullptr;          // and every hub and menu, whichever way: its memory is given away
    void (*stateRestored)(GameState& game) = nullptr;     // the game's memory is another one: pointers into it are void
    void (*draw)(GameState& game) = nullptr;              // in front of the race display

    void (*status)(StatusText& text) = nullptr;  // its own words in the status file, status_text.h

    void (*itemsForgotten)() = nullptr;  // the room was left, or was joined again: it sends all items anew
    void (*otherRoom)() = nullptr;       // after that: it was left, or is another one than before, also one that was made anew from the same seed
    // What an item does at its arrival and never again, as a trap: each item once, also after a restart of the program. The game may be in any state.
    void (*itemEffect)(const ReceivedItem& item) = nullptr;
};

// For those who notice it.
void Features_WriteStatus(StatusText& text);
void Features_OnRaceEnd(const FinishedRace& race);
void Features_OnItemsForgotten();
void Features_OnOtherRoom();
void Features_OnItemEffect(const ReceivedItem& item);
