// Facts about a level file: a digest of the ground on which karts drive, and the number of its fruit.
#pragma once
#include "core/digest.h"
#include <string>

std::string Lev_RoadDigest(Bytes lev);  // digest of the shape of the ground on which karts drive; the rest of the file doesn't matter. Empty after a failure

struct FruitCount {
    u32 crates, loose, guaranteed;
    bool isEnough;  // true: at least the ten fruit that a Quenna check needs
};
bool Lev_CountGuaranteedFruit(const std::string& path, FruitCount& count);
