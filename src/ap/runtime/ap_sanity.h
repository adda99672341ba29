// Checks behind the crates of a track.
#pragma once
#include "core/types.h"

struct Instance;

// The tint that tells whether a crate still hides a check, as texture pages have it; 0 none.
i32 ApSanity_MarkFor(const Instance* crate);
