// Tests how controls are stored, named and changed.
#include "psx/pad/binding_names.h"
#include "psx/pad/rebind.h"
#include "tests/support/input_test.h"

#include <functional>
#include <set>

using Controls = InputTest;

// Each change must reach the file by itself. Then the file is loaded and compared with the state
// in memory, and saved again, which must give the same text.
TEST_F(Controls, FileComesBackAsItWas) {
    // Spaces at both ends, an equals sign, a line break and brackets all have a meaning in an ini
    // file, so this name only survives if it is written in a protected form.
    VirtualPad pad("  A pad =\n[x] ");
    Input_RefreshDevices();
    const std::function<void()> changes[] = {
        [] { Controls_SetBinding(0, Control::Cross, SDL_GAMEPAD_BUTTON_BACK); },
        [] { Controls_SetBinding(0, Control::LeftX, AxisBinding | SDL_GAMEPAD_AXIS_RIGHTX); },
        [] { Controls_SetBinding(0, Control::R3, Unbound); },
        [] { Controls_SetDeadzone(0, 95); },
        [] { Controls_SetSteering(0, true); },
        [] { Controls_SetBinding(keyboard(), Control::Square, SDL_SCANCODE_KP_9); },  // takes the key from the character picker, which then has none
        [] { Controls_SetBinding(keyboard(), Control::Circle, SDL_SCANCODE_EQUALS); },
        [] { Controls_SetShortcut(Shortcut::TrapIcy, SDL_SCANCODE_SEMICOLON); },
        [] { EXPECT_TRUE(Controls_SetPlayerAssignment(1, PlayerMode::Pinned, 0)); },
        [] { EXPECT_TRUE(Controls_SetPlayerAssignment(3, PlayerMode::Disabled)); },
    };
    // The file is compared before and after each change, so every entry must differ from the
    // setting that is in force when its turn comes.
    for (const auto& change : changes) {
        const std::string before = WorkFolder::read("controls.ini");
        change();
        EXPECT_NE(WorkFolder::read("controls.ini"), before) << "change " << &change - changes << " was not saved";
    }
    // The first player can't be disabled, neither here nor by a line in the file, as
    // DamagedLinesCostOnlyThemselves shows.
    EXPECT_FALSE(Controls_SetPlayerAssignment(0, PlayerMode::Disabled));
    EXPECT_EQ(Controls_ShortcutKey(Shortcut::CharacterPicker), Unbound);

    const std::string written = WorkFolder::read("controls.ini");
    const ControlsState before = g_controls;
    // This drops the list without closing the gamepads. `before` still has their handles, and the
    // last line of the test closes them.
    g_controls.devices.clear();
    Controls_Load();
    EXPECT_EQ(g_controls.shortcuts, before.shortcuts);
    ASSERT_EQ(g_controls.profiles.size(), 2u);
    for (std::size_t i = 0; i < 2; ++i) {
        EXPECT_EQ(g_controls.profiles[i].bindings, before.profiles[i].bindings);
        EXPECT_EQ(g_controls.profiles[i].displayName, before.profiles[i].displayName);
        EXPECT_EQ(g_controls.profiles[i].modernSteering, before.profiles[i].modernSteering);
    }
    // The sum leaves open which profile comes first: the gamepad's 95 was cut to the limit of 90,
    // and the keyboard has 0.
    EXPECT_EQ(g_controls.profiles[0].deadzone + g_controls.profiles[1].deadzone, 90);
    ASSERT_TRUE(Controls_SaveIni());
    EXPECT_EQ(WorkFolder::read("controls.ini"), written);
    for (const InputDevice& device : before.devices) SDL_CloseGamepad(device.gamepad);
}

TEST_F(Controls, AResetBringsEverythingBack) {
    VirtualPad pad("Pad");
    Input_RefreshDevices();
    ASSERT_TRUE(Controls_SaveIni());
    // Taken only after the gamepad is known, so that the text to return to already includes its
    // settings.
    const std::string fresh = WorkFolder::read("controls.ini");
    Controls_SetBinding(0, Control::Cross, SDL_GAMEPAD_BUTTON_BACK);
    Controls_SetDeadzone(0, 40);
    Controls_SetSteering(0, true);
    // One reset must undo all three changes above and also save, since the file is what gets
    // compared.
    Controls_ResetDevice(0);
    EXPECT_EQ(WorkFolder::read("controls.ini"), fresh);
    Controls_SetBinding(keyboard(), Control::Cross, SDL_SCANCODE_Q);
    Controls_SetShortcut(Shortcut::TrapIcy, SDL_SCANCODE_SEMICOLON);
    Controls_ResetKeyboardAndShortcuts();
    EXPECT_EQ(WorkFolder::read("controls.ini"), fresh);
    Controls_SetShortcut(Shortcut::TrapIcy, SDL_SCANCODE_SEMICOLON);
    // Only a shortcut was changed here, so resetting the keyboard as a device must bring the
    // shortcuts back as well.
    Controls_ResetDevice(keyboard());
    EXPECT_EQ(WorkFolder::read("controls.ini"), fresh);
}

// Mixes bad lines with good ones. Each bad line must be skipped without harm to the lines after it
// or to the section it stands in.
TEST_F(Controls, DamagedLinesCostOnlyThemselves) {
    // The text starts with a UTF-8 byte order mark. If it weren't skipped, the first header would
    // go unrecognised and the good lines for player2 and player3 would be lost. The line for
    // player2 also ends in \r\n.
    const std::string start = "\xEF\xBB\xBF[Assignment]\nplayer1 = disabled\nplayer5 = x\nplayer2=disabled\r\nplayer3 = 0300\n";
    WorkFolder::write("controls.ini",
                      start + "cross = Q\n[device keyboard]\ncross = Q\ncircle = no such key\ndeadzone = 12x\nsquare = " + std::string(600, 'x') +
                          "\nsteering = fast\n\x01\xFF=\n=\nr1 = none\nl1 = Keypad 9\n[0300\n[0300]\ncross = leftx\ndeadzone = 95\ntriangle = b\n"
                          "[AP Shortcuts]\ndev_trap_icy = R\ndev_trap_all = R\ndev_mark_quad = ");
    Controls_Load();
    EXPECT_EQ(Controls_PlayerMode(0), PlayerMode::Auto);
    EXPECT_EQ(Controls_PlayerMode(1), PlayerMode::Disabled);
    EXPECT_EQ(g_controls.players[2].deviceKey, "0300");
    // The header without its closing bracket opens no profile. The complete one, [0300], opens a
    // gamepad's profile even without the word `device`.
    ASSERT_EQ(g_controls.profiles.size(), 2u);
    // The expected bindings start from the defaults and get only what the good lines say. Circle
    // and Square thus show that an unknown key and an overlong value change nothing.
    Bindings keys = Controls_DefaultBindings(DeviceKind::Keyboard), buttons = Controls_DefaultBindings(DeviceKind::Gamepad);
    keys[Control::Cross] = SDL_SCANCODE_Q;
    keys[Control::R1] = Unbound;
    keys[Control::L1] = SDL_SCANCODE_KP_9;
    buttons[Control::Cross] = AxisBinding | SDL_GAMEPAD_AXIS_LEFTX;
    buttons[Control::Triangle] = SDL_GAMEPAD_BUTTON_EAST;
    EXPECT_EQ(g_controls.profiles[0].bindings, keys);
    // A number followed by a letter is no number: 12x must not be read as 12.
    EXPECT_EQ(g_controls.profiles[0].deadzone, 0);
    EXPECT_EQ(g_controls.profiles[1].bindings, buttons);
    // The file asks for 95, and loading cuts it to 90, just as Controls_SetDeadzone does.
    EXPECT_EQ(g_controls.profiles[1].deadzone, 90);
    EXPECT_EQ(Controls_ShortcutKey(Shortcut::CharacterPicker), Unbound);  // the file gives the picker's usual key to the button L1
    // Both trap shortcuts ask for R. The first line in the file gets it, and the second shortcut
    // is left without a key.
    EXPECT_EQ(Controls_ShortcutKey(Shortcut::TrapIcy), SDL_SCANCODE_R);
    EXPECT_EQ(Controls_ShortcutKey(Shortcut::TrapAll), Unbound);
    EXPECT_EQ(Controls_ShortcutKey(Shortcut::MarkQuad), SDL_SCANCODE_KP_8);
}

// Loading overrules lines that would take away what the menus need, and keeps the other lines of
// the same file.
TEST_F(Controls, NoFileLocksThePlayerOutOfTheMenus) {
    const std::string noDirections = "dpad_up = none\ndpad_down = none\ndpad_left = none\ndpad_right = none\n";
    // Cross and the directions must stay usable, and so must one of Triangle and Square: either
    // may be unbound, but if both are, Triangle gets its key back. On a gamepad the left stick can
    // stand in for the direction buttons, so these come back only if the stick's vertical axis is
    // unbound, too.
    const struct {
        std::string device, lines;
        std::vector<int> changed;  // controls whose bindings then differ from the default ones
    } cases[] = {
        {"keyboard", "r1 = Q\ncross = none", {Control::R1}},
        {"keyboard", "r1 = Q\ndpad_left = none", {Control::R1}},
        {"keyboard", "dpad_up = Q\ncross = Q", {Control::Up}},
        {"keyboard", "cross = Up", {}},
        {"keyboard", "r1 = Q\ncross = Left Alt\nl2 = Right Alt", {Control::R1}},  // with Alt, keys press no buttons of the game
        {"keyboard", "r1 = C\ncross = none", {Control::R1}},
        {"keyboard", "triangle = none\nsquare = none", {Control::Square}},
        {"keyboard", "triangle = none\nr1 = none", {Control::Triangle, Control::R1}},
        {"0300", noDirections, {Control::Up, Control::Down, Control::Left, Control::Right}},
        {"0300", noDirections + "axis_left_y = none", {Control::LeftY}},
        {"0300", "cross = none", {}},
    };
    for (const auto& each : cases) {
        WorkFolder::write("controls.ini", "[Assignment]\n[device " + each.device + "]\n" + each.lines);
        Controls_Load();
        const ControlProfile& profile = g_controls.profiles.at(0);
        std::vector<int> changed;
        // Checks every control and not only those in the file, so a repair that touched an
        // unrelated binding would show up as well.
        for (int i = 0; i < Control::Count; ++i)
            if (profile.bindings[std::size_t(i)] != Controls_DefaultBindings(profile.kind)[std::size_t(i)]) changed.push_back(i);
        // As sets, because the loop finds the controls in their numeric order, while the table
        // lists them in any order.
        EXPECT_EQ(std::set(changed.begin(), changed.end()), std::set(each.changed.begin(), each.changed.end())) << each.lines;
    }
}

TEST_F(Controls, AFileThatCanNotBeReadIsKept) {
    // One file is too large, with 2 MiB of semicolons (2 << 20 = 2,097,152 characters), and the
    // other has sections that belong to something else.
    for (const std::string& other : {std::string(2 << 20, ';'), std::string("[Another program]\nkey = 1\n")}) {
        std::filesystem::remove("controls.ini");
        WorkFolder::write("controls.ini", other);
        Controls_Load();
        // The first save moves the unknown file aside. The second finds the game's own file and
        // must not make another copy.
        EXPECT_TRUE(Controls_SaveIni() && Controls_SaveIni());
        // Counts only copies with the original text and deletes each one it counts, so that the
        // second round doesn't find the first one's copy.
        int kept = 0;
        for (const auto& entry : std::filesystem::directory_iterator("."))
            if (entry.path().string().starts_with("./controls.ini.damaged-")) kept += WorkFolder::read(entry.path()) == other && std::filesystem::remove(entry);
        EXPECT_EQ(kept, 1);
        EXPECT_TRUE(WorkFolder::read("controls.ini").starts_with("; VEK"));
    }
}

TEST_F(Controls, EveryBindingHasItsName) {
    VirtualPad pad("Pad");
    Input_RefreshDevices();
    const struct {
        DeviceKind kind;
        i32 first, end;
    } ranges[] = {{DeviceKind::Keyboard, 0, SDL_SCANCODE_COUNT},
                  {DeviceKind::Gamepad, 0, SDL_GAMEPAD_BUTTON_COUNT},
                  {DeviceKind::Gamepad, AxisBinding, AxisBinding + SDL_GAMEPAD_AXIS_COUNT}};
    // Goes through every code of the keyboard, the buttons and the axes. A code that has a name
    // must be found again by that name, or a saved binding would change on the next load.
    for (const auto& range : ranges)
        for (i32 code = range.first; code < range.end; ++code) {
            const std::string name = Controls_BindingName(range.kind, code, false);
            // SDL gives RETURN2 the same name as the usual Return key, so its name leads back to
            // that other code.
            EXPECT_TRUE(name == "none" || Controls_BindingFromName(range.kind, name) == code || code == SDL_SCANCODE_RETURN2) << name;
        }
    // With true the name is a label in words for the screen. With false it is the short form that
    // Controls_BindingFromName reads back.
    EXPECT_EQ(Controls_BindingName(DeviceKind::Keyboard, SDL_SCANCODE_LEFTBRACKET, true), "Left Bracket");
    EXPECT_EQ(Controls_BindingName(DeviceKind::Keyboard, SDL_SCANCODE_LEFTBRACKET, false), "[");
    EXPECT_EQ(Controls_BindingName(DeviceKind::Gamepad, Unbound, true), "none");

    std::string onPad, onKeys;
    // Goes one past the last control, since Count itself must give "none" and not read beyond the
    // bindings. The keyboard has no keys for the four stick axes either, so its list ends with
    // five times "none".
    for (int control = 0; control <= Control::Count; ++control) {
        onPad += Controls_PadBindingLabel(0, control) + ",";
        onKeys += Controls_PadBindingLabel(keyboard(), control) + ",";
    }
    EXPECT_EQ(onPad, "A,B,Y,X,L1,L2,L3,R1,R2,R3,D-Pad Up,D-Pad Down,D-Pad Left,D-Pad Right,Start,Select,Left Stick X,Left Stick Y,Right Stick X,Right Stick "
                     "Y,none,");
    EXPECT_EQ(onKeys,
              "C,V,Z,X,Left Shift,Left Ctrl,Left Bracket,Right Shift,Right Ctrl,Right Bracket,Up,Down,Left,Right,Return,Space,none,none,none,none,none,");
    g_controls.devices[0].gamepad = nullptr;  // the console's own symbols are shown for a gamepad that isn't open
    EXPECT_EQ(Controls_PadBindingLabel(0, Control::Cross) + Controls_PadBindingLabel(0, Control::Triangle), "*^");
}

// One long sequence in which the parts build on each other: bindings made in one part are used in
// the next, and a button that confirmed one part is still held when the next begins.
TEST_F(Controls, BindsAnew) {
    VirtualPad pad("Pad");
    Input_RefreshDevices();
    // Changes to a virtual gamepad only show in SDL's state after an update, so each poll needs
    // one first. The keyboard parts below call Controls_PollRebind directly.
    const auto poll = [] {
        SDL_UpdateGamepads();
        return Controls_PollRebind();
    };
    pad.press(SDL_GAMEPAD_BUTTON_SOUTH);  // the press that has chosen the row in the menu, which must not count as the new button
    ASSERT_TRUE(Controls_BeginRebindButton(0, Control::Cross));
    EXPECT_EQ(poll(), RebindResult::Waiting);
    // The control has no binding while the rebind waits. It gets the new one when confirmed, or
    // its old one back if the rebind ends without a choice.
    EXPECT_EQ(Controls_Binding(0, Control::Cross), Unbound);
    pad.press(SDL_GAMEPAD_BUTTON_SOUTH, false);
    poll();
    pad.move(SDL_GAMEPAD_AXIS_LEFTY, -32768);
    poll();
    EXPECT_TRUE(Controls_IsConfirming());
    // The stick goes back to its centre before the confirmation, so that the next poll sees
    // nothing but the button.
    pad.move(SDL_GAMEPAD_AXIS_LEFTY, 0);
    poll();
    pad.press(SDL_GAMEPAD_BUTTON_SOUTH);  // this button still counts as cross, so it confirms the stick as the new binding
    EXPECT_EQ(poll(), RebindResult::Done);
    // The stick was pushed all the way to one end, but the binding names only the axis and not the
    // direction.
    EXPECT_EQ(Controls_Binding(0, Control::Cross), AxisBinding | SDL_GAMEPAD_AXIS_LEFTY);
    EXPECT_NE(WorkFolder::read("controls.ini").find("cross = lefty\n"), std::string::npos);

    // The new button already belongs to another control, so the two controls exchange their buttons.
    ASSERT_TRUE(Controls_BeginRebindButton(0, Control::Triangle));
    pad.press(SDL_GAMEPAD_BUTTON_SOUTH, false);
    poll();
    pad.press(SDL_GAMEPAD_BUTTON_EAST);
    poll();
    pad.press(SDL_GAMEPAD_BUTTON_EAST, false);
    poll();
    // Cross lies on the stick since the first part, so the label for confirming names the stick.
    EXPECT_EQ(Controls_ConfirmLabel(), "Left Stick Y");
    // This button still belongs to Circle, which confirms just as Cross does. The keyboard part
    // below does the same with V.
    pad.press(SDL_GAMEPAD_BUTTON_EAST);
    EXPECT_EQ(poll(), RebindResult::Done);
    // Triangle had North and Circle had East, and now it is the other way round.
    EXPECT_EQ(Controls_Binding(0, Control::Triangle), SDL_GAMEPAD_BUTTON_EAST);
    EXPECT_EQ(Controls_Binding(0, Control::Circle), SDL_GAMEPAD_BUTTON_NORTH);
    EXPECT_EQ(Controls_Binding(0, Control::LeftY), AxisBinding | SDL_GAMEPAD_AXIS_LEFTY) << "a stick may be a button, too";

    // If a shortcut gets a key that already has a use, the menu names that use. Confirming the key removes the old use.
    ASSERT_TRUE(Controls_BeginRebindShortcut(Shortcut::TrapIcy));
    Controls_PollRebind();
    for (const int key : {SDL_SCANCODE_C, SDL_SCANCODE_LEFT}) {  // the menus need these keys
        pressKey(key);
        Controls_PollRebind();
        EXPECT_FALSE(Controls_IsConfirming());
        pressKey(key, false);
    }
    pressKey(SDL_SCANCODE_X);
    Controls_PollRebind();
    // X is Square's default key, and the label warns of this before the key is taken away.
    EXPECT_EQ(Controls_ConflictLabel(), "Square");
    pressKey(SDL_SCANCODE_X, false);
    Controls_PollRebind();
    pressKey(SDL_SCANCODE_V);
    EXPECT_EQ(Controls_PollRebind(), RebindResult::Done);
    EXPECT_EQ(Controls_ShortcutKey(Shortcut::TrapIcy), SDL_SCANCODE_X);
    EXPECT_EQ(Controls_Binding(keyboard(), Control::Square), Unbound);

    Controls_SetBinding(keyboard(), Control::R3, Unbound);
    ASSERT_TRUE(Controls_BeginRebindButton(keyboard(), Control::R3));
    pressKey(SDL_SCANCODE_V, false);
    Controls_PollRebind();
    pressKey(SDL_SCANCODE_LEFT);  // refused: the menus need this key, and R3 has no key to give in exchange
    Controls_PollRebind();
    EXPECT_FALSE(Controls_IsConfirming());
    pressKey(SDL_SCANCODE_LEFT, false);

    // With Alt, keys are for the window, so Alt can't be a button of the game. Shortcuts may have it.
    ASSERT_TRUE(Controls_BeginRebindButton(keyboard(), Control::L2));
    Controls_PollRebind();
    pressKey(SDL_SCANCODE_LALT);
    Controls_PollRebind();
    EXPECT_FALSE(Controls_IsConfirming());
    pressKey(SDL_SCANCODE_LALT, false);

    // Nothing changes if nobody presses a key or the device is removed.
    ASSERT_TRUE(Controls_BeginRebindShortcut(Shortcut::TrapAll));
    // The limit counts polls and not time: 180 of them wait, and the next one gives up.
    for (int i = 0; i < 180; ++i) ASSERT_EQ(Controls_PollRebind(), RebindResult::Waiting);
    EXPECT_EQ(Controls_PollRebind(), RebindResult::TimedOut);
    EXPECT_EQ(Controls_ShortcutKey(Shortcut::TrapAll), SDL_SCANCODE_KP_6);
    ASSERT_TRUE(Controls_BeginRebindButton(0, Control::Circle));
    pad.unplug();
    Input_RefreshDevices();
    Controls_PollRebind();
    EXPECT_FALSE(Controls_IsRebinding());
    // The device is gone from the list, so the profile is read directly. Circle has North from the
    // exchange above and not the empty binding it had while waiting.
    EXPECT_EQ(g_controls.profiles.back().bindings[Control::Circle], SDL_GAMEPAD_BUTTON_NORTH);
}
