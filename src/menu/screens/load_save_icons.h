// The key, trophy and relic that turn beside the numbers of each saved adventure.
#pragma once
#include "core/types.h"

struct Thread;

void LoadSave_BirthIcons();  // call once a frame before LoadSave_PlaceIcons: creates missing icons and hides all
void LoadSave_KillIcons();
void LoadSave_PlaceIcons(i32 slot, i32 x, i32 y);  // shows the icons of saved adventure `slot`; x, y: upper left corner of the adventure's box
void LoadSave_UpdateIcons(Thread* thread);
