// Single questions about a level file.
#pragma once
#include "core/digest.h"
#include <string>

std::string Lev_RoadDigest(Bytes lev);  // of the ground that karts drive on, the same after the file was packed anew; empty when there is none

struct FruitCount {
    u32 crates, loose, guaranteed;
    bool isEnough;  // for the ten of a Quenna
};
bool Lev_CountGuaranteedFruit(const std::string& path, FruitCount& count);
