// The words on the command line that the program knows: data/options.txt lists them, for --help and for `run`, which refuses others before it builds.
// Launchers pass options of their own: the program logs those and goes on.
#pragma once
#include <optional>

std::optional<int> Options_Check(int argc, const char* const* argv);  // the status to end with: help was shown, or an option stands where a path belongs
