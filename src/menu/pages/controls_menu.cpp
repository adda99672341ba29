/*
 * Lists the players with their devices, and the shortcuts, and opens the controls editor for the
 * chosen one.
 */
#include "menu/pages/controls_menu.h"

#include "menu/page.h"
#include "menu/pages/controls_editor.h"
#include "menu/text/option_text.h"
#include "psx/pad/controls.h"

void ControlsMenu_Edit(i32 whose) {
    // Must come before Page_Open, since the frame function works on the state that this call
    // resets.
    ControlsEditor_Open(whose);
    Page_Open([] { return Page{.frame = ControlsEditor_Frame}; });
}

static Page controls() {
    Page page = {.title = "Controls"};
    // The closures copy the number, because the loop is over when a row is chosen.
    for (i32 player = 0; player < PlayerCount; ++player)
        page.rows.push_back({.label = "Player " + std::to_string(player + 1),
                             .value = ControlsEditor_DeviceText(player),
                             .hint = Options_HintFor("control_player"),
                             .choose = [player] { ControlsMenu_Edit(player); }});
    page.rows.push_back(
        {.label = "AP Shortcuts", .value = "Keys", .hint = Options_HintFor("control_shortcuts"), .choose = [] { ControlsMenu_Edit(EditsShortcuts); }});
    return page;
}

void ControlsMenu_Open() { Page_Open(controls); }
