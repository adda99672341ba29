// Counts a thread's memory allocations, in builds with the address sanitizer.
#pragma once
#include "core/sanitizer.h"

#if defined(__SANITIZE_ADDRESS__)
int Allocations_Count();  // this thread's allocations since the first call in the program; -1 if they can't be counted
#endif
