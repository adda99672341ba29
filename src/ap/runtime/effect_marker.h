// How far the items of the room have had their effect that comes only once, as traps have. The room keeps it for all clients of the slot.
#pragma once
#include "core/types.h"

void EffectMarker_Forget();         // with a new connection
void EffectMarker_Update();         // once a frame, while connected
bool EffectMarker_IsKnown();        // until then effects wait
bool EffectMarker_IsFirst();        // nobody has joined this slot before
bool EffectMarker_Pass(i64 index);  // true: this item's effect has not happened yet, and does now
void EffectMarker_Keep();           // in the room
