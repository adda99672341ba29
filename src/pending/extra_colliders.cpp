// Nothing stands in the levels beside what the disc has.
#include "ap/content/extra_colliders.h"

void ApContent_OfferColliders(CollLeaf*, CollQuery&) {}
