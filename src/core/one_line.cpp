/*
 * Blanks control characters in place, byte for byte, so a text keeps its length.
 */
#include "core/one_line.h"
#include "core/text.h"

void Text_MakeOneLine(std::span<char> line) {
    const std::size_t end = line.size() - (!line.empty() && line.back() == '\n');
    for (std::size_t i = 0; i < end; ++i) {
        if (!Text_IsPrintable({&line[i], 1})) line[i] = ' ';
        const bool isLong =
            i + 1 < end && static_cast<u8>(line[i]) == 0xC2 && static_cast<u8>(line[i + 1]) < 0xA0;  // control characters of two bytes, which terminals obey
        if (isLong) line[i] = line[i + 1] = ' ';
    }
}

std::string Text_OneLine(std::string_view text) {
    std::string line(text);
    Text_MakeOneLine(line);
    return line;
}
