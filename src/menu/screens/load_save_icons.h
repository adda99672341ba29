// The key, trophy and relic that turn beside the numbers of each saved adventure.
#pragma once
#include "core/types.h"

struct Thread;

void LoadSave_BirthIcons();  // call every frame of the screen: creates missing icons, and hides all until a profile shows its own
void LoadSave_KillIcons();
void LoadSave_PlaceIcons(i32 slot, i32 x, i32 y);  // x, y: corner of the profile's box
void LoadSave_UpdateIcons(Thread* thread);
