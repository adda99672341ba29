// No crate hides a check.
#include "game/asks/crates.h"

i32 ApSanity_MarkFor(const Instance*) { return 0; }
void ApSanity_OnCrateBroken(const Instance*, const Driver*) {}
