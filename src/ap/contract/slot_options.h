// The seed's options besides its plan. All have their default values without a seed.
#pragma once
#include "core/types.h"
#include <string>

struct SlotOptions {
    enum StatSource { StatsAreItems = 1, EditableStats = 2 };  // values of `statSource`; 0: the original stats

    // Options that change only what the program shows and hints.
    bool spoilerItems = false, padApproachHints = false;
    bool padHintsWaitForSpoiler = false, padHintsProgressionOnly = false, shopHintsProgressionOnly = false;
    i32 shopTrapItems = 0, shopTrapItemsSalt = 0;  // shopTrapItems: how the shop shows traps: 0 as traps, 1 to 3 disguised
    i32 trapDisplay = 0, trapDisplaySalt = 0;      // trapDisplay: how traps look: 0 as traps, 1 as progression, 2 as progression or filler

    std::string worldVersion;  // version of the world generator that made the seed
    i32 startingCharacter = 0;
    i32 deathLink = 0, deathLinkAmnesty = 1, deathLinkSend = -1;  // deathLinkSend: DeathCause bits; -1: as `deathLink` says
    i32 warpPadItemDisplay = 0;
    bool apItemTypeColors = false;  // a seed that doesn't mention the option turns it on
    bool boxLocations = false, colorBoxesByItem = false;
    i32 statSource = 0, statOwner = 0, statEditingOwner = 0;
    bool statEditing = false;
    i32 startingStatClass = 0;  // stat class of the starting character, 1-4; 0: its own class
    bool pipStats = false;      // Pip Flipper drives with the best constants of all classes
    i32 progressiveBoost = 0, progressiveStats = 0;
    i32 goalZyrox = 0, goalBosses = 0, goalGems = 0;
};
