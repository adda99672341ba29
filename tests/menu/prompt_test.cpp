// Prompts name the keys or buttons of the first player's device.
#include "core/settings.h"
#include "menu/text/ui_text.h"
#include "psx/pad/binding_names.h"
#include "tests/support/input_test.h"

using Prompts = InputTest;

TEST_F(Prompts, NameTheKeysOfAKeyboard) {
    // The pad isn't there yet, so the prompt follows the keyboard.
    Controls_SetBinding(keyboard(), Control::Cross, SDL_SCANCODE_Q);
    EXPECT_EQ(UiText_MapPadGlyphs("*: SELECT"), "Q: SELECT");
    VirtualPad pad("A pad");
    // The new pad is noticed here, and the prompt changes from the key to the pad's button.
    Input_RefreshDevices();
    EXPECT_EQ(UiText_MapPadGlyphs("*: SELECT"), "A: SELECT");
}

TEST_F(Prompts, NameTheButtonThatAPlayerHasChosen) {
    VirtualPad pad("A pad");
    Input_RefreshDevices();
    Controls_SetBinding(0, Control::Cross, SDL_GAMEPAD_BUTTON_EAST);
    Controls_SetBinding(0, Control::Circle, SDL_GAMEPAD_BUTTON_SOUTH);
    Controls_SetBinding(0, Control::Square, SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER);
    constexpr const char* Prompt = "*: SELECT   ^: BACK   [: EDIT";
    // Triangle was not rebound and keeps Y, while the other two follow their new buttons.
    EXPECT_EQ(UiText_MapPadGlyphs(Prompt), "B: SELECT   Y: BACK   R1: EDIT");
    g_settings.deviceAwareLabels = false;
    // Without device names, the sign belongs to the position of the button, so Cross on the east
    // button shows as "@".
    EXPECT_EQ(UiText_MapPadGlyphs(Prompt), "@: SELECT   ^: BACK   R1: EDIT");
    g_settings.deviceAwareLabels = true;
}
