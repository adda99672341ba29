/*
 * Plays the controls and sound pages with pad buttons and keyboard keys, one frame at a time. One
 * test binds a key that another button already uses, and the other goes from the sound page to the
 * settings of a pad without rumble. Buttons reach the pages through the globals, while the binding
 * reads the keys themselves, so a test has to move both along together.
 */
#include "core/ids/pad.h"
#include "core/settings.h"
#include "game/engine/sound/sound_state.h"
#include "menu/menu.h"
#include "menu/page.h"
#include "menu/pages/controls_editor.h"
#include "menu/pages/controls_menu.h"
#include "menu/pages/sound_page.h"
#include "psx/pad/rebind.h"
#include "tests/support/input_test.h"
#include "tests/support/paper.h"

using namespace ids;

namespace {
class ControlsEditor : public InputTest {
protected:
    ControlsEditor() {
        Globals().controllers = &Pad_Controllers();
        Pages_Begin(
            "controls", [] { return Page{.title = "Below", .rows = {{.label = "Controls", .choose = ControlsMenu_Open}}}; }, [] {});
        press(PadBit::Cross);
    }
    // `tapped` is a new press in the first frame alone but counts as held in all `count` frames,
    // like a button that stays down.
    void frames(int count, u32 tapped = 0, u32 held = 0) {
        for (int i = 0; i < count; ++i) {
            paper.clear();
            SDL_UpdateGamepads();
            Globals().playerTapped[0] = i ? 0 : tapped;
            Pad_Controllers().pads[0].held = held | tapped;
            // Read anew in each frame, because an event can open or close a page and so make
            // another menu the active one.
            const Ptr<GameMenu> menu = Globals().activeMenu;
            menu->onEvent(menu);
        }
        Pad_Controllers().pads[0].held = 0;
    }
    void press(u32 button) { frames(1, button); }
    Paper paper;
};
}  // namespace

TEST_F(ControlsEditor, AKeyIsBoundAndWhatWasThereGetsTheOldOne) {
    press(PadBit::Cross);  // chooses player 1, who uses the keyboard
    press(PadBit::Down);   // moves to the player's first button
    // C is the key for Cross at this point, so it is down while Cross starts the binding. It is
    // let go before V is pressed, or the key that started the binding could be taken for the new
    // one.
    pressKey(SDL_SCANCODE_C);
    frames(3, PadBit::Cross);
    pressKey(SDL_SCANCODE_C, false);
    frames(2);
    pressKey(SDL_SCANCODE_V);
    frames(2);
    pressKey(SDL_SCANCODE_V, false);
    frames(2);
    EXPECT_EQ(Controls_ConfirmLabel(), "C") << "still, though it is being bound";
    // C still confirms and so accepts V for Cross. Circle, which had V, gets C in exchange, and
    // neither button is left without a key.
    pressKey(SDL_SCANCODE_C);
    frames(1);
    EXPECT_FALSE(Controls_IsRebinding());
    EXPECT_EQ(Controls_Binding(0, Control::Cross), SDL_SCANCODE_V);
    EXPECT_EQ(Controls_Binding(0, Control::Circle), SDL_SCANCODE_C) << "or he could never leave this page";
    frames(3, PadBit::Circle, PadBit::Circle);  // the key that confirmed the binding is still held, and counts as circle now
    press(PadBit::Down);
    press(PadBit::Cross);
    EXPECT_TRUE(Controls_IsRebinding()) << "the editor is still open";
    Controls_CancelRebind();
}

TEST_F(ControlsEditor, APadThatCantShakeIsSetUpFromTheSoundPage) {
    const VirtualPad pad("Plain", false);
    const Settings settings = g_settings;
    // The pad was plugged in after the fixture had opened its pages, so the devices are looked up
    // again before the sound page needs them.
    Input_RefreshDevices();
    SoundPage_Open();
    for (const u32 button : {PadBit::Left, PadBit::Down, PadBit::Down, PadBit::Down, PadBit::Down}) press(button);
    EXPECT_TRUE(Sound_State().ambientRequest) << "the new volume is heard for two seconds";
    // The few frames since Left are far less than two seconds, so it is leaving the page that must
    // end the sound.
    press(PadBit::Cross);
    EXPECT_FALSE(Sound_State().ambientRequest);
    for (const u32 button : {PadBit::Up, PadBit::Up, PadBit::Cross}) press(button);  // changes the steering
    EXPECT_TRUE(Controls_Steering(Controls_PlayerDevice(0)));
    g_settings = settings;
}
