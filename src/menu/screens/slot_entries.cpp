/*
 * Draws single rows of the save list and the ghost list from data handed in, and keeps no state.
 * Both kinds of row add their contents first, then the highlight and then the box, because what is
 * added later to an ordering table entry is drawn earlier and so lies further back.
 */
#include "menu/screens/slot_entries.h"

#include "core/ids/character.h"
#include "core/ids/icon.h"
#include "core/ids/text.h"
#include "game/engine/cards/memory_card.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/engine/ordering_buffers.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/race_time.h"
#include "game/engine/text/game_text.h"
#include "menu/screens/load_save_icons.h"

#include <cstdio>

using namespace ids;

namespace {
constexpr i32 FullSize = 4096;
constexpr u32 Neutral = 0x808080, Bright = 0xA0A0A0, Shade = 0x404040;

void drawPortrait(i32 character, i32 x, i32 y, u32 tint) {
    // Ids outside the table draw nothing, which also keeps the lookup below within bounds.
    if (character < 0 || character >= CharacterCount) return;
    const IconColours colours = {{tint, tint, tint, tint}};
    Prim_AddIconGT4(Game().iconTable[CharacterTable[std::size_t(character)].portrait], x, y, Game().drawBuffer->primitives, Game().textOtEntry, colours, 0,
                    FullSize);
}

// `x` is the right edge, so numbers of different lengths line up at their last digit.
void drawNumber(i32 number, i32 x, i32 y, u32 colour) {
    // Fits the longest i32, -2147483648, with its 11 characters and the closing zero.
    char text[12];
    std::snprintf(text, sizeof text, "%d", number);
    Font_DrawString(text, x, y, Font::Big, colour | TextColour::AlignRight);
}

void drawProgress(const AdventureProfile& profile, i32 x, i32 y, bool selected, i32 slot) {
    const Completion done = Progress_ComputeTotals(profile);
    const u32 figures = selected ? TextColour::Selected : TextColour::Orange;
    drawPortrait(profile.character, x + 10, y + 6, selected ? Bright : Neutral);
    Font_DrawString(profile.name, x + 108, y + 41, Font::Big, (selected ? TextColour::Selected : TextColour::LightBlue) | u32(TextColour::AlignCentre));
    drawNumber(done.total, x + 106, y + 23, figures);
    Font_DrawString("%", x + 112, y + 23, Font::Big, selected ? TextColour::Selected : TextColour::White);
    // A negative slot means a row without 3D icons. The counts belong beside those icons, so such
    // a row ends with portrait, name and percentage.
    if (slot < 0) return;
    LoadSave_PlaceIcons(slot, x, y);
    drawNumber(done.trophies, x + 106, y + 5, figures);
    drawNumber(done.relics, x + 181, y + 5, figures);
    drawNumber(done.keys, x + 181, y + 23, figures);
}
}  // namespace

void SaveSlot_DrawEntry(const AdventureProfile& profile, i32 x, i32 y, bool highlighted, i32 slot, u16 boxStyle) {
    // Being selected comes from the box style and is separate from `highlighted`; for the text
    // colours it has priority.
    const bool selected = boxStyle & BoxStyle::Alternate;
    // A negative character marks an empty save, and nothing else of the profile is read then.
    if (profile.character < 0) {
        Font_DrawString(Text_LookupString(Text::Empty), x + 108, y + 23, Font::Big,
                        (selected      ? TextColour::SelectedEmpty
                         : highlighted ? TextColour::White  // red text would be hard to read on the highlight
                                       : TextColour::Red) |
                            u32(TextColour::AlignCentre));
    } else {
        drawProgress(profile, x, y, selected, slot);
    }
    // A box with 3D icons lies behind everything else, or the box would cover the icons.
    u32* const ot = slot < 0 ? Game().drawBuffer->menuOtEntry.get() : Game().viewOt[0] + OtEntriesPerView - 1;
    // The highlight leaves the same margin on both sides of the box: 6 + 208 + 6 = 220 across and
    // 4 + 53 + 4 = 61 down.
    if (highlighted) Menu_DrawHighlight({i16(x + 6), i16(y + 4), 208, 53}, boxStyle, ot);
    Menu_DrawBox({i16(x), i16(y), 220, 61}, boxStyle, ot);
}

// `dimmed` and `ghost` are independent: a dimmed row with a ghost shows the notice as well as the
// ghost's time and portrait.
void Ghost_DrawEntry(const GhostRow& entry, i32 x, i32 y, bool highlighted, u16 boxStyle) {
    const ScreenRect inside = {i16(x + 6), i16(y + 3), 188, 35};
    u32* const ot = Game().drawBuffer->menuOtEntry;
    const auto centred = [x](const char* text, i32 shift, i32 line, i32 font, u32 colour) {
        Font_DrawString(text, x + shift, line, font, colour | TextColour::AlignCentre);
    };
    if (entry.dimmed) {
        centred(Text_LookupString(Text::GhostDimmed), 100, y + 17, Font::Small, TextColour::Platinum);
        // Subtracting takes 0x40 from each colour channel, stopping at 0, so the inside of the row
        // gets darker but keeps its picture.
        Prim_AddTranslucentRect(inside, Shade, PrimBlend::Subtract, ot, Game().drawBuffer->primitives);
    }
    // The ghost pointer may be null; time and character are read only in this branch.
    if (entry.ghost) {
        centred(entry.modern ? "MODERN" : "LEGACY", 100, y + 30, Font::Small, entry.modern ? TextColour::Selected : TextColour::Platinum);
        centred(Time_FormatRaceTime(entry.ghost->time), 120, y + 10, Font::Big, TextColour::LightBlue);
        drawPortrait(entry.ghost->character, x + 8, y + 5, Neutral);
    } else if (!entry.dimmed) {
        // Skipped for a dimmed row, whose notice already stands in this very place. Otherwise the
        // row either offers to hold a new ghost or says that it is empty.
        centred(Text_LookupString(entry.newGhost ? Text::GhostNew : Text::Empty), 100, y + 17, Font::Small,
                entry.newGhost ? TextColour::LightBlue : TextColour::Red);
    }
    if (highlighted) Menu_DrawHighlight(inside, boxStyle, ot);
    Menu_DrawBox({i16(x), i16(y), 200, 41}, boxStyle, ot);
}
