// Makes words of strangers, such as a room's or a file's, safe for a log or a terminal: one line without control characters.
#pragma once
#include <span>
#include <string>
#include <string_view>

void Text_MakeOneLine(std::span<char> line);  // control characters become blanks, except for a line break at the end
std::string Text_OneLine(std::string_view text);
