// The software driver never frees what it allocates while it loads: with its window, and once more with its first draw.
// The leak check is off there, and only there.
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
