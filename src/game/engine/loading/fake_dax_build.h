// Makes ten files of the American disc's archive anew, so that the hidden character Fake Dax looks as on the Japanese disc.
#pragma once
#include "core/types.h"
#include <array>
#include <functional>
#include <vector>

using FakeDaxSource = std::function<std::vector<u8>(i32 fileIndex)>;  // returns a file of a disc's archive
// The result is in the order of FakeDaxEntries (fake_dax_pack.h). Throws std::runtime_error with the reason if the files don't fit.
std::array<std::vector<u8>, 10> FakeDax_Build(const FakeDaxSource& american, const FakeDaxSource& japanese);
