// Damaged levels, textures and manifests for whatever reads the packages of strangers. The sanitizers judge.
#pragma once
#include <random>

void FuzzTracks_Level(std::mt19937& random);
void FuzzTracks_Manifest(std::mt19937& random);
