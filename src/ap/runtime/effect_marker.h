// Remembers which received items have already had their one-time effect; a trap has one, for example. The room stores the index of the last such item for all
// programs that play the slot. The room can miss that index when the connection breaks, or lose it when its server returns to an older save. So this program
// also remembers the items itself.
#pragma once
#include "core/types.h"
struct ReceivedItem;

void EffectMarker_Forget();                        // call for every new connection
void EffectMarker_Update();                        // once a frame, while connected
bool EffectMarker_IsKnown();                       // effects wait until this is true
bool EffectMarker_IsFirst();                       // true: no index was stored for this slot yet, so the slot is new
bool EffectMarker_Pass(const ReceivedItem& item);  // true: the item's effect has not happened yet. From now on it counts as done
void EffectMarker_Keep();                          // stores the index in the room
