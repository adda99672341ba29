// Ten files that replace files of the game archive, so that the hidden character Fake Dax looks as on the Japanese disc.
#pragma once
#include "core/types.h"
#include <array>
#include <vector>

inline constexpr std::array<i32, 10> FakeDaxEntries = {216, 256, 258, 259, 274, 290, 306, 322, 346, 362};
inline constexpr const char* FakeDaxPackName = "FAKEDAX-JP.pack";
inline constexpr char FakeDaxMagic[] = {'F', 'C', 'J', 'P'};
inline constexpr u32 FakeDaxVersion = 1;

void FakeDaxPack_Load();                                     // reads the ten files from the assets folder
const std::vector<u8>* FakeDaxPack_GetEntry(i32 fileIndex);  // null: the disc's own file is used
bool FakeDaxPack_InUse();
