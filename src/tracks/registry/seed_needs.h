// What the registry and the list of permissions ask about the seed that is played.
#pragma once
#include "core/types.h"
#include <string>

u64 SeedNeeds_Binding();           // changes whenever another seed is bound, or the same one again; 0 without a seed
bool SeedNeeds_HasMissingTrack();  // one of its custom tracks is not ready to be raced
bool SeedNeeds_PinsFiles(const std::string& levSha256, const std::string& vrmSha256);  // one of its tracks is raced with exactly these
