// A level of the test disc in the console's memory, as the loader leaves it.
#pragma once
#include "game/draw/level_format.h"

LevelHeader* TestLevel_Load(int archiveEntry = 1);
