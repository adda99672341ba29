// Reserves memory at a fixed address, for the console's address space.
#pragma once
#include <cstddef>
#include <cstdint>

// The first `usable` bytes are filled with zeros. Access to the rest of the reserved memory crashes.
bool Plat_ReserveAt(std::uintptr_t address, std::size_t reserved, std::size_t usable);
