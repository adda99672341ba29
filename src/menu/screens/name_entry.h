// The screen on which the player enters a name.
#pragma once
#include "core/types.h"

void NameEntry_Begin();
enum NameResult : i16 { NameCancelled = -1, NameBeingTyped = 0, NameCommitted = 1 };
i16 NameEntry_Run(i32 doneText);  // call once a frame; returns a NameResult. `doneText`: text id of the button that confirms
