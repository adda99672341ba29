// A level of the test disc in the console's memory, as the loader leaves it.
#pragma once
#include "game/engine/formats/level_format.h"

#include <span>

LevelHeader* TestLevel_Load(int archiveEntry = 1);
LevelHeader* TestLevel_LoadSplit(int level, u32 offset = 0x200000);  // its pointers are a file of their own; offset: in the console's memory

class TestLevelDisc {  // levels come from this one as long as it lives
public:
    explicit TestLevelDisc(const char* variant);
    ~TestLevelDisc();
};
std::span<const u8> TestLevel_File(int archiveEntry);
LevelHeader* TestLevel_Place(std::span<const u8> file, u8* buffer);  // as long as the file
