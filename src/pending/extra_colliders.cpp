// Nothing stands in the levels beside what the disc has.
#include "game/asks/level_entry.h"

void ApContent_OfferColliders(CollLeaf*, CollQuery&) {}
