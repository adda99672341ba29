// The program's own letters, for characters that can't be drawn with the disc's fonts.
#pragma once
#include "game/engine/formats/icon_format.h"

const IconEntry* OwnFont_Glyph(u8 character, bool big);  // null: the font lacks the character
