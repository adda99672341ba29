// The letters of the disc's fonts, with 5 x 7 dots each.
#pragma once

inline constexpr int FontWidth = 5, FontHeight = 7;
inline constexpr char FontFirst = '!', FontLast = '~';  // the printable ASCII characters without the space
inline constexpr int FontCount = FontLast - FontFirst + 1;

bool Font_Dot(char letter, int x, int y);  // `x`, `y`: from the upper left dot
