// Events of the game that the multiworld takes note of, such as rewards, hits, letters and deaths.
#pragma once
#include "core/types.h"

#include <span>
#include <string>
#include <vector>

struct AdventureProfile;
struct Driver;
struct GameState;

// Answered in ap/runtime/reward_checks.cpp
// `code`: RewardBit, or CheckCode for a reward that only seeds have. In a seed the reward bits show what was received, not what was won.
bool RewardBit_IsDone(i32 code);            // true: the reward's check is done; for a reward without a check: the adventure has the reward
bool ApCheck_TryUnlockRewardBit(i32 code);  // true: the caller doesn't give the reward, usually since a check replaces the reward
bool ApCheck_GaveLastReward();              // true: the last reward was a check, so the podium shows no prize
struct FoundItem {                          // an item that a check has given, as the display after a race shows it
    i32 code, rung = -1;                    // rung: 0 to 2 for a place in the race, 3 or 4 for the finish; -1: not a podium check
    std::string item, player;               // player: who gets the item; empty or "Unknown" if not known
    bool own;                               // true: the item is for the local player, or not known yet
};
// items of this race's checks for rewards and places, beginning with those for `rewards`
std::vector<FoundItem> ApCheck_FoundInRace(std::span<const i32> rewards);

// Answered in ap/runtime/received_rewards.cpp
// Puts back the rewards that the player won without the room: they are set aside while a seed is played. Called before a save.
void ApCheck_GiveBackRewards(AdventureProfile& profile);
void ApCheck_ForgetOwnRewards();  // forgets the rewards that `ApCheck_GiveBackRewards` would put back

// Answered in ap/runtime/race_checks.cpp
void ApCheck_LapCompleted(const Driver& kart);

// Answered in ap/runtime/item_use.cpp
void ItemSanity_NoteWeaponUse(const Driver& driver, i32 weapon);
// the first hit on each character may be a check; kind: HitKind
void ApHit_OnWeaponHit(const Driver& victim, const Driver& attacker, i32 kind);

// Answered in ap/runtime/letters.cpp
bool ApLetter_IsCollectable(i32 letter);  // letter: 0 to 2, usually V, E and K. False while the letter's item is missing, or if the seed doesn't use the letter
void ApLetter_OnRefused(i32 letter);
void ApLetter_OnCollected(i32 letter);
bool ApLetter_ChallengeComplete(u32 collected);     // collected: a bit for each letter; a seed may ask for fewer than three letters
bool ApLetter_AreReceived();                        // false: the items of some letters are missing, so the challenge can't be won yet
std::string ApLetter_WhatIsMissing(u32 collected);  // "LETTERS V, K MISSED" or "LETTER E NOT RECEIVED YET"; empty if none is missing

// Answered in ap/runtime/death_link.cpp
// Sends a hit on the local player as a death to the other players, if the options allow that. type: HitKind, reason: HitReason.
void ApDeath_SendWeaponHit(Driver* victim, i32 type, i32 reason);

// Answered in ap/lanes/lap_recorder.cpp
void NavRec_CountPlayerHit(const Driver* driver, i32 weapon);  // counts the player's turbos and masks in a lap that is recorded for computer karts
