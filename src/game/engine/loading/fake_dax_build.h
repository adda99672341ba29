// Makes ten files of the American disc's archive anew, so that the hidden character Fake Dax looks as on the Japanese disc.
#pragma once
#include "core/types.h"
#include <array>
#include <functional>
#include <vector>

using FakeDaxSource = std::function<std::vector<u8>(i32 fileIndex)>;  // reads a file of the archive BIGFILE.BIG of one disc
// Returns the new files in the order of FakeDaxEntries (fake_dax_pack.h). Throws std::runtime_error with the reason if the files of a disc aren't as expected.
std::array<std::vector<u8>, 10> FakeDax_Build(const FakeDaxSource& american, const FakeDaxSource& japanese);
