// The garage, in which a new adventure begins with the choice of its racer and its name.
#pragma once
#include "core/types.h"

void Garage_Frame();                        // call once a frame in the garage
void Garage_AfterCharacters(bool forward);  // call when the character select has closed; forward: the player types a name next, otherwise the main menu loads
void Garage_StoreNewAdventure(i32 hub);     // stores an adventure with the name that was typed; hub: level of the hub in which it continues
