// Reserves memory at a fixed address, for the console's address space.
#pragma once
#include <cstddef>
#include <cstdint>

// The memory is filled with zeros; the reserved part behind the usable bytes can't be accessed. False if the memory can't be reserved at this address.
bool Plat_ReserveAt(std::uintptr_t address, std::size_t reserved, std::size_t usable);
