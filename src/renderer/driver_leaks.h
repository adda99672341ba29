// Turns the sanitizer's leak check off for the software driver, which doesn't free all its memory.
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
