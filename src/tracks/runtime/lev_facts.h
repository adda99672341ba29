// The digest of a level's road, and the number of its fruit.
#pragma once
#include "core/digest.h"
#include <string>

// Digest of the road's shape, which stays the same if other parts of the level file are changed. Empty: failure.
std::string Lev_RoadDigest(Bytes lev);

struct FruitCount {
    u32 crates, loose, guaranteed;
    bool isEnough;  // true: at least the ten fruit that a Quenna check needs
};
bool Lev_CountGuaranteedFruit(const std::string& path, FruitCount& count);
