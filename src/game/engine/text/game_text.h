// The game's texts: by number from the language of the disc, or the client's own; and user texts made fit for the game's fonts.
#pragma once
#include "core/types.h"

#include <string>
#include <string_view>
#include <vector>

const char* Text_LookupString(i32 id);             // "" for a number that nobody has
const char* Character_DisplayName(i32 character);  // in capitals; "?" for none

std::string Text_Foreign(std::string_view utf8);  // what strangers wrote, with signs that look alike in place of accents and pictures of buttons
std::string Text_Capitals(std::string_view utf8, std::size_t most);        // as names are told during a race; what is no letter, digit or mark leaves a space
char Text_SanitizeChar(u8 character);                                      // one that the fonts have
std::string Text_FilterDrawable(std::string_view text, std::size_t size);  // without what they lack and without pictures of buttons; size counts a NUL

struct QueuedLine {
    i32 kind, number, value;  // number: of the line within its text
    std::string text;
};
void Text_QueueWrappedLines(std::vector<QueuedLine>& queue, i32 kind, std::string_view text, i32 value);  // at most 34 characters on a line
