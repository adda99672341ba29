// Whom the player may drive in a seed, and whom he drives. With Character Unlocks racers are items, and the one that was chosen last follows the slot
// from room to room and from computer to computer.
#pragma once
#include "core/types.h"

bool ApCharacter_IsAvailable(i32 character);
i32 ApCharacter_ChooseStart();  // who has to be driven; -1: the player's own choice stands

void ApCharSwap_SeatStart();                                   // he is chosen, if somebody is: an adventure begins
void ApCharSwap_SeatRacer(i32 character, const char* reason);  // the level has to be loaded again to show him
bool ApCharSwap_Swap(i32 character, const char* reason);       // on a hub: it comes again, and the kart goes on where it stood. False: not now
void ApCharacter_GaragePick(i32 character);                    // was chosen for a new adventure
void ApCharacter_Remember(i32 character);                      // the player has chosen him: his slot keeps him, as soon as there is a line

struct PlanPad;
void ApCharacter_OnRaceEntered(const PlanPad* pad);  // a race may want its own racer; null: it is over, and the player's own drives again
