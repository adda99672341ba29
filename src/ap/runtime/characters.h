// Which racers are available in a seed, and which one the player drives. With Character Unlocks racers are items, and the room stores the player's last choice
// for the slot, so that the choice applies in every session and on every computer.
#pragma once
#include "core/types.h"

bool ApCharacter_IsAvailable(i32 character);
i32 ApCharacter_ChooseStart();  // racer that an adventure begins with: the one that the room has stored, or the seed's starting racer; -1: the player chooses

void ApCharSwap_SeatStart();                                   // call when an adventure begins or is loaded: seats `ApCharacter_ChooseStart`'s racer, if any
void ApCharSwap_SeatRacer(i32 character, const char* reason);  // the new racer appears after the next load of a level
bool ApCharSwap_Swap(i32 character, const char* reason);       // for hubs: loads the hub again and puts the kart back where it stood. False: not possible now
void ApCharacter_GaragePick(i32 character);  // call when the player has chosen a racer for a new adventure: in a seed, the room stores the choice
void ApCharacter_Remember(i32 character);    // lets the room store the player's choice, as soon as there is a connection

struct PlanPad;
// Seats the racer that the pad's race requires, if the player may drive this racer. Null: no race of a pad was entered; if the last race had required another
// racer, the player's own racer is seated again.
void ApCharacter_OnRaceEntered(const PlanPad* pad);
