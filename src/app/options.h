// The command line options that the program knows. data/options.txt lists them for --help and for `run`, which refuses unknown options before it builds.
// Launchers add options of their own, so the program itself only logs unknown ones.
#pragma once
#include <optional>

std::optional<int> Options_Check(int argc, const char* const* argv);  // a value: the program must end with this exit status
