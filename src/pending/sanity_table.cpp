// No crate is a location.
#include "ap/runtime/sanity_table.h"

std::span<const SanityEntry> ApSanity_CurrentEntries() { return {}; }
