// Remembers which received items have already had their one-time effect.
#pragma once
#include "core/types.h"
struct ReceivedItem;

void EffectMarker_Forget();                        // call for every new connection
void EffectMarker_Update();                        // call every frame while connected
bool EffectMarker_IsKnown();                       // false: effects must wait for the room's answer
bool EffectMarker_IsFirst();                       // true: no index was stored for this slot yet, so the slot is new
bool EffectMarker_Pass(const ReceivedItem& item);  // true: the effect has not happened yet; a second call returns false
void EffectMarker_Keep();                          // stores in the room the index of the newest item that was given to `EffectMarker_Pass`
