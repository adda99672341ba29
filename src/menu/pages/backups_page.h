// The page "Backups" of the options: earlier progress comes back with the next start.
#pragma once
#include "core/types.h"

void BackupsPage_Open();
bool BackupsPage_Frame(u32 tapped);  // true when it was left
