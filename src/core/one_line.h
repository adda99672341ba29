// Words of strangers, as a room's or a file's, on their way to a log or a terminal: they stay one line and steer nothing.
#pragma once
#include <string>
#include <string_view>

std::string Text_OneLine(std::string_view text);  // control characters become blanks, but for a line break at the end
