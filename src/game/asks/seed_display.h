// What a seed changes on the displays of races and hubs, and in the pause menu.
#pragma once
#include "core/types.h"
#include <string>

struct ApHudFacts {
    bool seedLoaded = false;
    i32 relics[3] = {}, trophies = 0;  // received items; relics: of each tier, from sapphire to platinum
    // The bank is the fruit collected for the seed's shop and goal. bankInForce: this race's fruit goes there; bankKnown: the room has sent the amounts
    bool hasBank = false, bankInForce = false, bankKnown = false;
    i64 spendable = 0, banked = 0;

    // `planBound`: the seed can be played in the current room. The other values are about missing tracks, which keep races closed. The venue is the extra track
    // Malgrim Vortex.
    bool planBound = false, venueMissing = false, finalBossLocked = false, contentMissing = false;
    i32 missingTracks = 0;
    bool boxesDiffer = false, clientTooOld = false;  // boxesDiffer: on some track the player's box file has fewer item boxes than the seed
};

// Answered in ap/runtime/hud_facts.cpp
const ApHudFacts& ApHud_Facts();

// Answered in ap/runtime/reward_checks.cpp
i32 ApRelic_TargetTime(i32 tier);  // returns the time to beat, in ticks; 0 or less: this tier has no target time

// Answered in ap/runtime/cup_name.cpp
const char* ApCup_CupName();  // name of the running cup if it belongs to a seed, else null; call only in cup races

struct SeedVersionLines {
    std::string seed, client;
};

// Answered in ap/contract/seed_version.cpp
const SeedVersionLines* ApVersion_CheckSeedPair();  // null, unless the seed's generator is newer than this program knows
