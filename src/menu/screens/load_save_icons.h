// The key, trophy and relic that turn beside the figures of every saved adventure.
#pragma once
#include "core/types.h"

struct Thread;

void LoadSave_BirthIcons();  // every frame of the screen: those that are missing, and all are hidden until a profile shows its own
void LoadSave_KillIcons();
void LoadSave_PlaceIcons(i32 slot, i32 x, i32 y);  // of the profile that is drawn there
void LoadSave_UpdateIcons(Thread* thread);
