// The icons beside the numbers of a saved adventure.
#pragma once
#include "core/types.h"

struct Thread;

void LoadSave_BirthIcons();  // call once a frame before `LoadSave_PlaceIcons`
void LoadSave_KillIcons();
void LoadSave_PlaceIcons(i32 slot, i32 x, i32 y);  // `x`, `y`: upper left corner of the adventure's box
void LoadSave_UpdateIcons(Thread* thread);
