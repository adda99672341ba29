// Damaged levels, textures and manifests for whatever reads the packages of strangers. The sanitizers judge.
#pragma once
#include <random>
#include <string>

void Fuzz_Run(void (*once)(std::mt19937& random), int rounds);  // or for as long as VEK_FUZZ_SECONDS says
void Fuzz_DamageText(std::mt19937& random, std::string& json);

void FuzzTracks_Level(std::mt19937& random);
void FuzzTracks_Manifest(std::mt19937& random);
