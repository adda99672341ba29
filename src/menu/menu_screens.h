// What the menus and their full screens keep from frame to frame.
#pragma once
#include "core/types.h"
#include "menu/menu.h"
#include "menu/screens/kart_setup.h"
#include "psx/console_ptr.h"

struct Instance;

struct ScreenSlide {  // how far a full screen has slid in from the side, or out again
    enum Stage : i32 { In, Open, Out };
    i32 stage, frame;
    i32 forward;  // while sliding out: 1 if the player goes on, 0 if the player goes back
};

struct RosterEntry {
    u8 available, page;
    i16 character;  // CharacterId
    i16 x, y;       // upper left corner of the racer's portrait
    i16 racer;      // number of a custom racer; -1: none
    i16 spare;
};
static_assert(sizeof(RosterEntry) == 12);

struct RosterGrid {
    static constexpr i32 Most = 80;
    i32 count, pageCount;
    RosterEntry entries[Most];
};

struct CharSelectPlayer {
    i16 entry, previous;  // entry: index in RosterGrid::entries; previous: never read
    i16 confirmed, angle, turnFrames, spare;
    Ptr<Instance> kart;
};
struct CharSelectState {
    ScreenSlide slide;
    i32 page, pageTimer, pageDirection;
    CharSelectPlayer players[4];
};

struct TrackSelectState {
    ScreenSlide slide;
    i32 row, first;  // first: top visible row
    i32 choosesLaps, lapsRow;
};
struct CupSelectState {
    ScreenSlide slide;
    i32 cup;
};
struct BattleSetupState {
    ScreenSlide slide;
    i32 row, kind, limit;
    u8 teams[4];
};
struct RecordsMenuState {
    ScreenSlide slide;
    i32 track, relic, speedClass;
};

struct HintMenuState {
    i32 row, first;  // first: top visible row
    i32 playing, hint, frames;
    Ptr<Instance> mask;
};

struct KartSetupState {
    i32 chain;  // the CapabilityChain that left and right change; -1: none
    GaugeState gauges;
};
struct LoadSaveState {
    i32 kind;        // LoadSaveKind
    i32 currentRow;  // number of the saved adventure under the cursor; a new adventure is stored in this place
    i32 result;      // how saving the running adventure went: SaveResult
};
struct StartHubState {  // a seed's new adventure that begins in a hub, not in the garage; the player types its name there
    enum Stage : i32 { None, Waiting, Typing };
    Stage stage;
    i32 level, racer;
};

struct MenuScreens {
    i32 mainText, pauseText;  // text ids of the rows chosen last
    ScreenLeft whenLeft;      // opens what was there before, when the present screen over a race or hub closes
    RosterGrid roster;
    CharSelectState charSelect;
    TrackSelectState trackSelect;
    CupSelectState cupSelect;
    BattleSetupState battleSetup;
    RecordsMenuState records;
    HintMenuState hints;
    KartSetupState kartSetup;
    ScreenSlide loadSave;
    LoadSaveState loadSaveState;
    StartHubState startHub;
};
