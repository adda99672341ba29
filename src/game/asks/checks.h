// What the player does that may be a check of the multiworld, and what is told to the others.
#pragma once
#include "core/types.h"

#include <span>
#include <string>
#include <vector>

struct AdventureProfile;
struct Driver;
struct GameState;

// Answered in ap/runtime/reward_checks.cpp
// Rewards go by their RewardBit, and by a CheckCode where only a seed knows of one. With a seed the bits tell what the player holds, not what he has won.
bool RewardBit_IsDone(i32 code);            // won already
bool ApCheck_TryUnlockRewardBit(i32 code);  // just won. False: there is no check behind it, and the player gets the reward itself
bool ApCheck_GaveLastReward();              // the last race was won for a check: there is no prize to hold
struct FoundItem {                          // what lay behind a check
    i32 code, rung = -1;                    // rung of the podium, -1 none
    std::string item, player;               // empty when nobody knows the name
    bool own;                               // the finder's
};
std::vector<FoundItem> ApCheck_FoundInRace(std::span<const i32> rewards);  // behind these rewards, and behind the podium of this race

// Answered in ap/runtime/received_rewards.cpp
// Before an adventure is saved: what was won in it without the seed comes back, though the seed has set it aside.
void ApCheck_GiveBackRewards(AdventureProfile& profile);
void ApCheck_ForgetOwnRewards();  // another adventure is played from now on

// Answered in ap/runtime/race_checks.cpp
void ApCheck_LapCompleted(const Driver& kart);

// Answered in ap/runtime/item_use.cpp
void ItemSanity_NoteWeaponUse(const Driver& driver, i32 weapon);
void ApHit_OnWeaponHit(const Driver& victim, const Driver& attacker, i32 kind);  // HitKind; of a computer-driven kart

// Answered in ap/runtime/letters.cpp
bool ApLetter_IsCollectable(i32 letter);  // of a token race: V, E, K. A seed may ask for its item first
void ApLetter_OnRefused(i32 letter);
void ApLetter_OnCollected(i32 letter);
bool ApLetter_ChallengeComplete(u32 collected);     // a bit for each letter; a seed may ask for some of them only
bool ApLetter_AreReceived();                        // else nobody can win this challenge yet
std::string ApLetter_WhatIsMissing(u32 collected);  // "LETTERS V, K MISSED"; empty when it is complete

// Answered in ap/runtime/death_link.cpp
// Deaths that players of a multiworld share, and the recorder of the lanes that computer karts follow.
void ApDeath_SendWeaponHit(Driver* victim, i32 type, i32 reason);  // HitKind, HitReason; only of the local player, and by his options

// Answered in ap/lanes/lap_recorder.cpp
void NavRec_CountPlayerHit(const Driver* driver, i32 weapon);  // boosts and masks of a recorded lap
