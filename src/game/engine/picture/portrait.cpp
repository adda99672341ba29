/*
 * Draws a character's face as an opaque, untinted icon; only the low four bits of the character
 * choose the table row, so 16 shows 0's.
 */
#include "game/engine/picture/portrait.h"

#include "core/ids/character.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/prims.h"

void Portrait_Draw(i32 character, i32 x, i32 y, i32 scale) {
    constexpr IconColours Plain = {{0x808080, 0x808080, 0x808080, 0x808080}};
    const IconEntry* const portrait = Game().iconTable[ids::CharacterTable[std::size_t(character & 15)].portrait];
    Prim_AddIconGT4(portrait, x, y, Game().drawBuffer->primitives, Game().textOtEntry, Plain, 0, scale);
}
