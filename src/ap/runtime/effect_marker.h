// Remembers which received items have already had their one-time effect, as traps do. The room stores the number of the last such item for all clients of the
// slot, but can lose it with the connection or its last save. So this program remembers the items, too.
#pragma once
#include "core/types.h"
struct ReceivedItem;

void EffectMarker_Forget();                        // call for every new connection
void EffectMarker_Update();                        // once a frame, while connected
bool EffectMarker_IsKnown();                       // effects wait until this is true
bool EffectMarker_IsFirst();                       // nobody has played this slot before
bool EffectMarker_Pass(const ReceivedItem& item);  // true: the item's effect has not happened yet; it counts as done now
void EffectMarker_Keep();                          // stores the number in the room
