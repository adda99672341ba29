// Which items of the room have had their effect that comes only once, as traps have. The room keeps the number of the last one for all clients of the
// slot, and may have lost it with the line or with its last save; so this program remembers them as well.
#pragma once
#include "core/types.h"
struct ReceivedItem;

void EffectMarker_Forget();                        // with a new connection
void EffectMarker_Update();                        // once a frame, while connected
bool EffectMarker_IsKnown();                       // until then effects wait
bool EffectMarker_IsFirst();                       // nobody has joined this slot before
bool EffectMarker_Pass(const ReceivedItem& item);  // true: this item's effect has not happened yet, and does now
void EffectMarker_Keep();                          // in the room
