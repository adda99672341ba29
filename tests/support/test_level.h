// Loads a level of the test disc into the console's memory.
#pragma once
#include "game/engine/formats/level_format.h"

#include <span>

LevelHeader* TestLevel_Load(int archiveEntry = 1);
// For a level whose list of pointers is a separate file. `offset`: place in the console's memory.
LevelHeader* TestLevel_LoadSplit(int level, u32 offset = 0x200000);

class TestLevelDisc {  // levels are loaded from this disc while the object exists
public:
    explicit TestLevelDisc(const char* variant);
    ~TestLevelDisc();
};
std::span<const u8> TestLevel_File(int archiveEntry);
// `buffer` must be in the console's memory and long enough
LevelHeader* TestLevel_Place(std::span<const u8> file, u8* buffer);
