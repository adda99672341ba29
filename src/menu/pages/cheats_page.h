// The twelve cheats.
#pragma once
#include "core/types.h"

void CheatsPage_Open();
bool CheatsPage_Frame(u32 tapped);  // true when the page was left
