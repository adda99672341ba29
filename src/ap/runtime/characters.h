// The racers that a seed lets the player drive.
#pragma once
#include "core/types.h"

bool ApCharacter_IsAvailable(i32 character);
i32 ApCharacter_ChooseStart();  // racer that an adventure begins with; -1: the player chooses

void ApCharSwap_SeatStart();                                   // call when an adventure begins or is loaded
void ApCharSwap_SeatRacer(i32 character, const char* reason);  // the racer appears after the next load of a level
bool ApCharSwap_Swap(i32 character, const char* reason);       // loads the hub again; false: not possible now
void ApCharacter_GaragePick(i32 character);  // call when the player has chosen a racer for a new adventure: in a seed, the room stores the choice
void ApCharacter_Remember(i32 character);    // lets the room store the player's choice, as soon as there is a connection

struct PlanPad;
// Seats the racer that the pad's race requires. Null: the player's own racer returns.
void ApCharacter_OnRaceEntered(const PlanPad* pad);
