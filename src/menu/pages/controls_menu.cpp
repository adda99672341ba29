#include "menu/pages/controls_menu.h"

#include "core/ids/pad.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/sound.h"
#include "menu/pages/controls_editor.h"
#include "menu/pages/page_list.h"
#include "menu/text/menu_text.h"
#include "menu/text/option_text.h"
#include "psx/pad/controls.h"

#include <string>

using namespace ids;

namespace {
constexpr i32 Shortcuts = PlayerCount, RowCount = PlayerCount + 1;
i32 s_row;
bool s_isEditing;

void draw() {
    constexpr i32 Top = 60, Step = 14;
    u32* const ot = Game().drawBuffer->menuOtEntry;
    Menu_DrawCentredLines("Controls", ot);
    for (i32 row = 0; row < RowCount; ++row) {
        const i32 y = Top + Step * row;
        const std::string label = row == Shortcuts ? "AP Shortcuts" : "Player " + std::to_string(row + 1);
        PageList_DrawLabel(label.c_str(), y, row == s_row);
        Options_DrawDescription(label.c_str(), row == Shortcuts ? "Keys" : ControlsEditor_DeviceText(row).c_str(), y, ot);
    }
    PageList_DrawBar(Top + Step * s_row);
    Options_ShowDescriptionFor(s_row == Shortcuts ? "control_shortcuts" : "control_player", ot);
}
}  // namespace

void ControlsMenu_Open() {
    s_row = 0;
    s_isEditing = false;
}

bool ControlsMenu_Frame(u32 tapped) {
    if (s_isEditing) {
        s_isEditing = !ControlsEditor_Frame(tapped);
        return false;
    }
    draw();
    PageList_Move(s_row, RowCount, tapped);
    if (tapped & PadBit::MenuConfirm) {
        Sound_PlayEffectDefault(Sound::MenuChoose, SoundPlain);
        ControlsEditor_Open(s_row == Shortcuts ? EditsShortcuts : s_row);
        s_isEditing = true;
    } else if (tapped & PadBit::MenuBack) {
        Sound_PlayEffectDefault(Sound::MenuBack, SoundPlain);
        return true;
    }
    return false;
}
