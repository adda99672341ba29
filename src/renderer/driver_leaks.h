// While a DriverLeaks object lives, the sanitizer's leak check is off: the software driver never frees what it allocates for its window and its first draw.
#pragma once
#include "core/sanitizer.h"

#if __has_include(<sanitizer/lsan_interface.h>) && defined(__SANITIZE_ADDRESS__)
#include <sanitizer/lsan_interface.h>
struct DriverLeaks {
    DriverLeaks() { __lsan_disable(); }
    ~DriverLeaks() { __lsan_enable(); }
};
#else
struct DriverLeaks {
    DriverLeaks() {}
};
#endif
