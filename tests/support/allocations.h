// Counts the memory allocations of a thread. Only works in builds with the address sanitizer.
#pragma once
#include "core/sanitizer.h"

#if defined(__SANITIZE_ADDRESS__)
int Allocations_Count();  // allocations since the first call
#endif
