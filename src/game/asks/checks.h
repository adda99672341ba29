// What the player does that may be a check of the multiworld, and what the other players hear of it.
#pragma once
#include "core/types.h"

#include <span>
#include <string>
#include <vector>

struct AdventureProfile;
struct Driver;
struct GameState;

// Answered in ap/runtime/reward_checks.cpp
// Rewards are named by their RewardBit, or by a CheckCode where only a seed has them. With a seed the bits show what the player holds, not what was
// won.
bool RewardBit_IsDone(i32 code);            // the reward was won before
bool ApCheck_TryUnlockRewardBit(i32 code);  // call when the reward has been won. False: the reward has no check, so the player gets the reward itself
bool ApCheck_GaveLastReward();              // the last race was won for a check, so the player has no prize to hold up
struct FoundItem {                          // an item that lay behind a check
    i32 code, rung = -1;                    // rung of the podium, -1 none
    std::string item, player;               // `player`: who gets the item. A name that isn't known is empty
    bool own;                               // the item is for the player who found it, or nothing is known of it yet
};
std::vector<FoundItem> ApCheck_FoundInRace(std::span<const i32> rewards);  // items behind these rewards and behind the podium of this race

// Answered in ap/runtime/received_rewards.cpp
// Puts the rewards that the player won without a seed back into the profile, before it is saved. The seed had set them aside.
void ApCheck_GiveBackRewards(AdventureProfile& profile);
void ApCheck_ForgetOwnRewards();  // called when another adventure begins

// Answered in ap/runtime/race_checks.cpp
void ApCheck_LapCompleted(const Driver& kart);

// Answered in ap/runtime/item_use.cpp
void ItemSanity_NoteWeaponUse(const Driver& driver, i32 weapon);
void ApHit_OnWeaponHit(const Driver& victim, const Driver& attacker, i32 kind);  // kind: HitKind. Called when the victim is computer-driven

// Answered in ap/runtime/letters.cpp
bool ApLetter_IsCollectable(i32 letter);  // letter (V, E, K) of a token race; false while its item is missing, or if the seed has no use for the letter
void ApLetter_OnRefused(i32 letter);
void ApLetter_OnCollected(i32 letter);
bool ApLetter_ChallengeComplete(u32 collected);     // collected: a bit for each letter. A seed may ask for only some of them
bool ApLetter_AreReceived();                        // false: letters are still missing as items, so nobody can win this challenge yet
std::string ApLetter_WhatIsMissing(u32 collected);  // "LETTERS V, K MISSED"; empty when no letter is missing

// Answered in ap/runtime/death_link.cpp
// Deaths that players of a multiworld share.
// Sends a hit on the local player as a death, if the options allow it. type: HitKind, reason: HitReason.
void ApDeath_SendWeaponHit(Driver* victim, i32 type, i32 reason);

// Answered in ap/lanes/lap_recorder.cpp
void NavRec_CountPlayerHit(const Driver* driver, i32 weapon);  // counts boosts and masks of a lap that is being recorded as a lane for computer karts
