// No seed ever wants a custom track.
#include "tracks/registry/seed_needs.h"

u64 SeedNeeds_Binding() { return 0; }
bool SeedNeeds_HasMissingTrack() { return false; }
