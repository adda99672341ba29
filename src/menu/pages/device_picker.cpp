/*
 * Lets a player pick a device, the automatic choice or none from a centred box. DevicePicker_Open
 * stores the player and puts the cursor on the current choice, then DevicePicker_Frame is called
 * in each frame until it returns true. Only a confirm changes the assignment.
 */
#include "menu/pages/device_picker.h"

#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "menu/pages/page_list.h"
#include "menu/text/ui_text.h"
#include "psx/pad/device_choice.h"

#include <algorithm>
#include <string>
#include <vector>

using namespace ids;

namespace {
i32 s_player, s_row;

std::string nameOf(const DeviceChoice& choice) {
    return choice.mode == PlayerMode::Pinned ? Controls_DeviceName(choice.device) : choice.mode == PlayerMode::Auto ? "Automatic" : "Disabled";
}

void draw(const std::vector<DeviceChoice>& choices) {
    constexpr i32 Step = 14, Margin = 24, Widest = 416, Middle = 108, TitleHeight = 16;
    constexpr const char* Title = "SELECT DEVICE";
    i32 width = Font_ShownWidth(Title, Font::Small);
    for (const DeviceChoice& choice : choices) width = std::max(width, Font_ShownWidth(nameOf(choice), Font::Small));
    width = std::min(width + Margin, Widest);
    // With three choices the height is 14 * 3 + 16 + 12 = 70, and the top is 108 - 35 = 73, so the
    // box grows evenly up and down.
    const i32 height = Step * i32(choices.size()) + TitleHeight + 12, left = PageLine::Middle - width / 2, top = Middle - height / 2;
    u32* const ot = Game().drawBuffer->menuOtEntry;
    Font_DrawString(Title, PageLine::Middle, top + 6, Font::Small, TextColour::AlignCentre, ot);
    for (i32 i = 0; i < i32(choices.size()); ++i) {
        const i32 y = top + TitleHeight + 8 + Step * i;
        const u32 colour = i == s_row ? TextColour::White : TextColour::Orange;
        UiText_DrawClipped(nameOf(choices[std::size_t(i)]), {PageLine::Middle, y, width - 12, Font::Small, colour | TextColour::AlignCentre}, ot);
        if (i == s_row) Menu_DrawHighlight({i16(left + 4), i16(y - 2), i16(width - 8), 12}, 0, ot);
    }
    // The opaque box is added last so that it lies behind the text: later additions to an ordering
    // table entry are drawn earlier.
    Menu_DrawBox({i16(left), i16(top), i16(width), i16(height)}, BoxStyle::Opaque, ot);
}
}  // namespace

void DevicePicker_Open(i32 player) {
    s_player = player;
    s_row = ControlsMenu_BuildDeviceList(player).selected;
}

bool DevicePicker_Frame(u32 tapped) {
    const std::vector<DeviceChoice> choices = ControlsMenu_BuildDeviceList(s_player).rows;
    // The list is built anew in each frame and may have become shorter. It must hold at least one
    // choice, or the index would be -1.
    s_row = std::min(s_row, i32(choices.size()) - 1);
    draw(choices);
    // Moves after drawing, so the new position shows in the next frame; a confirm in this frame
    // already uses it.
    PageList_Move(s_row, i32(choices.size()), tapped);
    if (!(tapped & (PageKey::Confirm | PageKey::Back))) return false;
    const DeviceChoice& choice = choices[std::size_t(s_row)];
    // If confirm and back are tapped together, confirm wins.
    const bool isChosen = tapped & PageKey::Confirm;
    Sound_PlayEffectDefault(isChosen ? Sound::MenuChoose : Sound::MenuBack, SoundPlain);
    if (isChosen) Controls_SetPlayerAssignment(s_player, choice.mode, choice.device);
    return true;
}
