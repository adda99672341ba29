// Checks the command line against data/options.txt. Unknown options are only logged, since launchers add their own.
#pragma once
#include <optional>

std::optional<int> Options_Check(int argc, const char* const* argv);  // no result: the program goes on; otherwise the exit status to end with
