// What the player does that may be a check of the multiworld, and what is told to the others.
#pragma once
#include "core/types.h"

struct CollQuery;
struct Driver;
struct GameState;
struct Thread;

void ApCheck_TryUnlockRewardBit(i32 bit);  // RewardBit that the player has just won
bool ApCheck_IsRewardOpen(i32 bit);        // false once the seed's location behind it is checked; without a seed always true

void ApCheck_LapCompleted(GameState& game, Driver& kart, u32 flags);  // flags: GameMode
void ApCap_NoteWeaponUse(const Driver& driver, i32 weapon);
void ItemSanity_NoteWeaponUse(const Driver& driver, i32 weapon);

int ApLetter_OnTouched(Thread* letter, Thread* toucher, CollQuery* query);  // Thread::touch of the letters of a token race

// Deaths that players of a multiworld share, and the recorder of the lanes that computer karts follow.
void ApDeath_SendWeaponHit(Driver* victim, i32 type, i32 reason);  // HitKind, HitReason; only of the local player, and by his options
void NavRec_CountPlayerHit(const Driver* driver, i32 weapon);      // boosts and masks spoil a recorded lap
