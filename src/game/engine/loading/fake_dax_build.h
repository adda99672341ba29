// Makes the ten files of the hidden character from files of two discs.
#pragma once
#include "core/types.h"
#include <array>
#include <functional>
#include <vector>

using FakeDaxSource = std::function<std::vector<u8>(i32 fileIndex)>;  // returns a file of a disc's archive
// The result is in the order of FakeDaxEntries (fake_dax_pack.h). Throws std::runtime_error with the reason if the files don't fit.
std::array<std::vector<u8>, 10> FakeDax_Build(const FakeDaxSource& american, const FakeDaxSource& japanese);
