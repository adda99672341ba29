/*
 * Adds one to a thread's own counter in a sanitizer hook, which the first call of
 * `Allocations_Count` installs for the whole process.
 */
#include "tests/support/allocations.h"

#if defined(__SANITIZE_ADDRESS__)
#include <cstddef>

extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, std::size_t), void (*)(const volatile void*));

static thread_local int t_allocations;

int Allocations_Count() {
    static const int hooked =
        __sanitizer_install_malloc_and_free_hooks([](const volatile void*, std::size_t) { ++t_allocations; }, [](const volatile void*) {});
    return hooked ? t_allocations : -1;
}
#endif
