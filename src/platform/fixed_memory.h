// Memory at an address of the program's own choice.
#pragma once
#include <cstddef>
#include <cstdint>

// Zeros at first; behind the usable bytes nothing can be read or written. False when something else lies there.
bool Plat_ReserveAt(std::uintptr_t address, std::size_t reserved, std::size_t usable);
