// Facts about a level file: a digest of the ground on which karts drive, and the number of its fruit.
#pragma once
#include "core/digest.h"
#include <string>

// Digest of the shape of the ground on which karts drive. So a track is recognised even if the rest of its level file was changed. Empty after a failure.
std::string Lev_RoadDigest(Bytes lev);

struct FruitCount {
    u32 crates, loose, guaranteed;
    bool isEnough;  // true: at least the ten fruit that a Quenna check needs
};
bool Lev_CountGuaranteedFruit(const std::string& path, FruitCount& count);
