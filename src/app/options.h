// The command line options that the program knows. data/options.txt lists them for --help and for `run`, which refuses unknown options before it builds.
// Launchers add options of their own, so the program itself only logs unknown ones.
#pragma once
#include <optional>

std::optional<int> Options_Check(int argc, const char* const* argv);  // no result: the program goes on; otherwise it must end with the returned exit status
