// Damages levels, textures and manifests, to test the code that reads them.
#pragma once
#include <random>
#include <string>

// calls `once` at least `rounds` times, and until VEK_FUZZ_SECONDS have passed; without that variable the damage is always the same
void Fuzz_Run(void (*once)(std::mt19937& random), int rounds);
void Fuzz_DamageText(std::mt19937& random, std::string& json);

void FuzzTracks_Level(std::mt19937& random);
void FuzzTracks_Manifest(std::mt19937& random);
