// Facts about a seed that displays and menus show.
#pragma once
#include "core/types.h"
#include <string>

struct ApHudFacts {
    bool seedLoaded = false;
    i32 relics[3] = {}, trophies = 0;  // received items; relics: from sapphire to platinum
    // Fruit bank. bankInForce: this race's fruit goes there; bankKnown: the room has sent the amounts; banked: all fruit that was ever put there, also what was
    // spent
    bool hasBank = false, bankInForce = false, bankKnown = false;
    i64 spendable = 0, banked = 0;

    // planBound: the seed can be played in the current room. The venue is the extra track Malgrim Vortex
    bool planBound = false, venueMissing = false, finalBossLocked = false, contentMissing = false;
    i32 missingTracks = 0;
    bool boxesDiffer = false, clientTooOld = false;  // boxesDiffer: on some track the player's box file has fewer item boxes than the seed
};

// Answered in ap/runtime/hud_facts.cpp
const ApHudFacts& ApHud_Facts();

// Answered in ap/runtime/reward_checks.cpp
i32 ApRelic_TargetTime(i32 tier);  // time to beat, in ticks; 0 or less: none

// Answered in ap/runtime/cup_name.cpp
const char* ApCup_CupName();  // null if the running cup belongs to no seed

struct SeedVersionLines {
    std::string seed, client;
};

// Answered in ap/contract/seed_version.cpp
const SeedVersionLines* ApVersion_CheckSeedPair();  // null unless the seed's generator is newer than this program knows
