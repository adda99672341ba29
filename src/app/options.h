// The words on the command line that the program knows: data/options.txt lists them, for --help and for `run`, which refuses others before it builds.
#pragma once
#include <optional>

std::optional<int> Options_Check(int argc, const char* const* argv);  // the status to end with: what was asked for is told, or an option is none of ours
