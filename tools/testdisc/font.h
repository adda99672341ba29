// The letters of the disc's fonts, with 5 x 7 dots each. They were drawn for this project.
#pragma once

inline constexpr int FontWidth = 5, FontHeight = 7;
inline constexpr char FontFirst = '!', FontLast = '~';  // all printable ASCII characters but the space
inline constexpr int FontCount = FontLast - FontFirst + 1;

bool Font_Dot(char letter, int x, int y);  // true: the letter has a dot at this place; x, y: counted from the upper left dot. Lower case looks like upper case.
