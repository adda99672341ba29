// No crate is a location.
#include "game/asks/crates.h"

std::span<const SanityEntry> ApSanity_CurrentEntries() { return {}; }
