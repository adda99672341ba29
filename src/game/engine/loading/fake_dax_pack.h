// Files that let the hidden character Fake Dax look as on the Japanese disc.
#pragma once
#include "core/types.h"
#include <array>
#include <vector>

inline constexpr std::array<i32, 10> FakeDaxEntries = {216, 256, 258, 259, 274, 290, 306, 322, 346, 362};
inline constexpr const char* FakeDaxPackName = "FAKEDAX-JP.pack";
inline constexpr char FakeDaxMagic[] = {'F', 'C', 'J', 'P'};
inline constexpr u32 FakeDaxVersion = 1;

void FakeDaxPack_Load();
const std::vector<u8>* FakeDaxPack_GetEntry(i32 fileIndex);  // null: this file isn't replaced
bool FakeDaxPack_InUse();
