// Makes the files that let the hidden character Fake Dax look as on the Japanese disc.
#pragma once
#include "core/types.h"
#include <array>
#include <functional>
#include <vector>

using FakeDaxSource = std::function<std::vector<u8>(i32 fileIndex)>;  // reads a file of one region's archive BIGFILE.BIG
// Returns the files in the order of FakeDaxEntries. Throws std::runtime_error if the files of a disc aren't as expected.
std::array<std::vector<u8>, 10> FakeDax_Build(const FakeDaxSource& american, const FakeDaxSource& japanese);
