// Words of strangers, as a room's or a file's, on their way to a log or a terminal: they stay one line and steer nothing.
#pragma once
#include <span>
#include <string>
#include <string_view>

void Text_MakeOneLine(std::span<char> line);  // control characters become blanks, but for a line break at the end
std::string Text_OneLine(std::string_view text);
