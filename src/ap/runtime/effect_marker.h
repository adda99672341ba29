// Remembers which received items have already had their one-time effect; a trap has one, for example. The room stores the index of the last such item for all
// programs that play the slot. The room can miss that index when the connection breaks, or lose it when its server returns to an older save. So this program
// also remembers the items itself.
#pragma once
#include "core/types.h"
struct ReceivedItem;

void EffectMarker_Forget();                        // call for every new connection, after which the room must report the stored index again
void EffectMarker_Update();                        // call every frame while connected: waits for the index that the room has stored
bool EffectMarker_IsKnown();                       // true: the room has reported the stored index, or that it has none; effects must wait until then
bool EffectMarker_IsFirst();                       // true: no index was stored for this slot yet, so the slot is new
bool EffectMarker_Pass(const ReceivedItem& item);  // true: the item's effect has not happened yet. From now on it counts as done
void EffectMarker_Keep();                          // stores in the room the index of the newest item that was given to EffectMarker_Pass
