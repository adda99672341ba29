// Prompts name the keys or buttons of the first player's device.
#include "menu/text/ui_text.h"
#include "psx/pad/binding_names.h"
#include "tests/support/input_test.h"

using Prompts = InputTest;

TEST_F(Prompts, NameTheKeysOfAKeyboard) {
    Controls_SetBinding(keyboard(), Control::Cross, SDL_SCANCODE_Q);
    EXPECT_EQ(UiText_MapPadGlyphs("*: SELECT"), "Q: SELECT");
    VirtualPad pad("A pad");
    Input_RefreshDevices();
    EXPECT_EQ(UiText_MapPadGlyphs("*: SELECT"), "A: SELECT");
}
