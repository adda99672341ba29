// Checks behind the crates of a track.
#pragma once
#include "core/types.h"

struct Driver;
struct Instance;

// The tint that tells whether a crate still hides a check, as texture pages have it; 0 none.
i32 ApSanity_MarkFor(const Instance* crate);
void ApSanity_OnCrateBroken(const Instance* crate, const Driver* driver);  // a weapon crate, a fruit crate or loose fruit
