// The game's texts by number, and texts from outside in a form for the game's fonts.
#pragma once
#include "core/types.h"

#include <string>
#include <string_view>
#include <vector>

const char* Text_LookupString(i32 id);             // "" for an unknown number
const char* Character_DisplayName(i32 character);  // in capitals; "?" for an unknown character

// for texts from outside the game: replaces accented letters and some signs, for example those that the fonts draw as buttons
std::string Text_Foreign(std::string_view utf8);
std::string Text_Capitals(std::string_view utf8, std::size_t most);  // unknown characters become spaces or are left out; most: highest number of characters
char Text_SanitizeChar(u8 character);                                // replaces some signs by similar ones, and unknown characters by '?'
std::string Text_FilterDrawable(std::string_view text,
                                std::size_t size);  // leaves out characters that the fonts lack; returns at most `size` - 1 characters

struct QueuedLine {
    i32 kind, number, value;  // kind, value: for the caller's own use; number: of the line within its text, from 0
    std::string text;
};
// adds the text in lines of at most 34 characters
void Text_QueueWrappedLines(std::vector<QueuedLine>& queue, i32 kind, std::string_view text, i32 value);
