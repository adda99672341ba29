// The garage, in which a new adventure begins with the choice of its racer and its name.
#pragma once
#include "core/types.h"

void Garage_Frame();                        // call once a frame in the garage; opens the choice of the racer as soon as the garage is visible
void Garage_AfterCharacters(bool forward);  // forward: the player types a name next; otherwise the main menu loads
void Garage_StoreNewAdventure(i32 hub);     // replaces the running adventure by a new one with the typed name, and saves it; hub: level in which it begins
