// Makes texts from rooms and files safe for a log or a terminal.
#pragma once
#include <span>
#include <string>
#include <string_view>

void Text_MakeOneLine(std::span<char> line);  // control characters become blanks, except for a line break at the end
std::string Text_OneLine(std::string_view text);
