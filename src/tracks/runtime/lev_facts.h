// Single facts about a level file.
#pragma once
#include "core/digest.h"
#include <string>

std::string Lev_RoadDigest(Bytes lev);  // digest of the ground on which karts drive, the same after the file was packed again; empty if there is none

struct FruitCount {
    u32 crates, loose, guaranteed;
    bool isEnough;  // for the ten fruit of a Quenna
};
bool Lev_CountGuaranteedFruit(const std::string& path, FruitCount& count);
