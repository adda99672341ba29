// The seed's options besides its plan.
#pragma once
#include "core/types.h"
#include <string>

struct SlotOptions {
    enum StatSource { StatsAreItems = 1, EditableStats = 2 };  // values of `statSource`; 0: stats are neither items nor editable

    // Options that change only what the program shows and which hints it requests.
    bool spoilerItems = false, padApproachHints = false;
    bool padHintsWaitForSpoiler = false, padHintsProgressionOnly = false, shopHintsProgressionOnly = false;
    // shopTrapItems: how the shop shows traps. 0: as they are; 1: in the colour of another kind of item; 2: with a misspelt name like that of a reward; 3: with
    // a name like that of a reward. `shopTrapItemsSalt` decides which colour or name.
    i32 shopTrapItems = 0, shopTrapItemsSalt = 0;
    // trapDisplay: how traps look. 0: like traps; 1: like progression; 2: like progression or filler, as `trapDisplaySalt` decides
    i32 trapDisplay = 0, trapDisplaySalt = 0;

    std::string worldVersion;  // version of the seed's generator; the player is warned if it is newer than this program knows
    i32 startingCharacter = 0;
    // deathLink: DeathMode; deathLinkAmnesty: only every n-th death is sent; deathLinkSend: DeathCause bits, -1: as `deathLink` says
    i32 deathLink = 0, deathLinkAmnesty = 1, deathLinkSend = -1;
    i32 warpPadItemDisplay = 0;
    // true: prizes that look like item boxes have the colour of their item's kind; also true if the seed doesn't mention the option
    bool apItemTypeColors = false;
    bool boxLocations = false, colorBoxesByItem = false;
    i32 statSource = 0, statOwner = 0, statEditingOwner = 0;
    bool statEditing = false;
    i32 startingStatClass = 0;  // stat class of the starting character, 1-4; 0: its own class
    bool pipStats = false;      // Pip Flipper has the best acceleration, top speed and turning of all classes
    i32 progressiveBoost = 0, progressiveStats = 0;
    i32 goalZyrox = 0, goalBosses = 0, goalGems = 0;
};
