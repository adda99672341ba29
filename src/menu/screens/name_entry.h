// The screen on which the player enters a name, with the pad or the keyboard.
#pragma once
#include "core/types.h"

void NameEntry_Begin();
enum NameResult : i16 { NameCancelled = -1, NameBeingTyped = 0, NameCommitted = 1 };
i16 NameEntry_Run(i32 doneText);  // call once a frame; returns a NameResult. doneText: text id for the button that confirms the name
