// Small functions for texts, mostly in ASCII.
#pragma once
#include "core/types.h"
#include "core/utf8.h"
#include <array>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

constexpr bool Str_IsDigit(char c) { return c >= '0' && c <= '9'; }
bool Str_IsEmptyOrUnknown(std::string_view text);
std::string_view Str_Trim(std::string_view text);
std::vector<std::string> Str_Lines(std::string_view text);  // a line break at the end begins no further line
std::string Str_Lower(std::string_view text);               // changes only the letters A to Z
bool Str_EqualsNoCase(std::string_view a, std::string_view b);
bool Str_ContainsNoCase(std::string_view text, std::string_view part);  // false for an empty `text`, even if `part` is empty, too
std::string Str_SanitisePrintable24(std::string_view text);             // keeps the first 24 printable ASCII characters, without spaces at either end
bool Text_IsPrintable(std::string_view text);                           // true if `text` has no ASCII control characters; everything else counts as printable
bool Str_IsIdentifierToken(std::string_view text);                      // 1 to 64 letters, digits or "_.:/+-"
std::string Url_PercentEncode(std::string_view text);                   // encodes all but letters, digits and "-._~"
// each '\' in `relative` becomes '/', except that slashes at the start are dropped; either part may be empty
std::string Path_JoinNormalized(std::string_view base, std::string_view relative);

struct WrappedText {
    static constexpr int MostLines = 10;
    int lineCount;
    std::array<std::string_view, MostLines> lines;
    bool overflow;  // the text needs more lines than allowed, or a line is too wide
};
using TextWidth = std::function<int(std::string_view)>;
// Makes lines of similar length. breakWords: fills the lines, even if that breaks words.
WrappedText Text_WrapLines(std::string_view text, int maxWidth, const TextWidth& width, int maxLines, bool breakWords = false);

bool Uuid_IsCanonical(std::string_view text);  // 8-4-4-4-12 hexadecimal digits, upper or lower case
std::optional<std::array<u8, 16>> Uuid_Parse(std::string_view text);
