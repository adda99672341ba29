// What the full screens of the main menu remember from frame to frame.
#pragma once
#include "core/types.h"
#include "psx/console_ptr.h"

struct Instance;

struct ScreenSlide {  // a screen comes in from the side and leaves to it
    enum Stage : i32 { In, Open, Out };
    i32 stage, frame;
    i32 forward;  // it was left for the next screen, not back
};

struct RosterEntry {
    u8 available, page;
    i16 character;  // Character
    i16 x, y;       // on the screen
    i16 racer;      // custom racer, -1 none
    i16 spare;
};
static_assert(sizeof(RosterEntry) == 12);

struct RosterGrid {
    static constexpr i32 Most = 80;
    i32 count, pageCount;
    RosterEntry entries[Most];
};

struct CharSelectPlayer {
    i16 entry, previous;  // of the roster, -1 none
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
    i32 row, first;  // first visible row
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
    i32 row, first;  // first visible row
    i32 playing, hint, frames;
    Ptr<Instance> mask;
};

struct MenuScreens {
    i32 mainText;  // row that the main menu was left by
    RosterGrid roster;
    CharSelectState charSelect;
    TrackSelectState trackSelect;
    CupSelectState cupSelect;
    BattleSetupState battleSetup;
    RecordsMenuState records;
    HintMenuState hints;
    ScreenSlide loadSave;
};
