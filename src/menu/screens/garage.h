// The garage, in which a new adventure usually begins.
#pragma once
#include "core/types.h"

void Garage_Frame();                        // call once a frame in the garage
void Garage_AfterCharacters(bool forward);  // forward: the player types a name next; otherwise the main menu loads
void Garage_StoreNewAdventure(i32 hub);     // `hub`: level of the hub in which the player starts
