// Counts what a thread allocates. Only builds with the address sanitizer can.
#pragma once
#include "core/sanitizer.h"

#if defined(__SANITIZE_ADDRESS__)
int Allocations_Count();  // since the first call
#endif
