// The program's own letters, for texts that the disc's fonts can't show.
#pragma once
#include "game/engine/formats/icon_format.h"

const IconEntry* OwnFont_Glyph(u8 character, bool big);  // null: the font lacks the character
