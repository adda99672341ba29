/*
 * Maps the whole range without access and then opens only its front. If something already lies at
 * the address, MAP_FIXED_NOREPLACE makes the call fail instead of replacing it.
 */
#include "platform/fixed_memory.h"

#include <sys/mman.h>

bool Plat_ReserveAt(std::uintptr_t address, std::size_t reserved, std::size_t usable) {
    constexpr int Flags = MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_FIXED_NOREPLACE;
    void* const wanted = reinterpret_cast<void*>(address);
    void* const given = mmap(wanted, reserved, PROT_NONE, Flags, -1, 0);
    if (given == wanted) return mprotect(wanted, usable, PROT_READ | PROT_WRITE) == 0;
    if (given != MAP_FAILED) munmap(given, reserved);  // older kernels don't know MAP_FIXED_NOREPLACE and may choose another address
    return false;
}
