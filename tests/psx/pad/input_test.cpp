// Tests input devices, pad ports and rumble.
#include "tests/support/input_test.h"
#include "app/input_events.h"
#include "core/dev_switches.h"
#include "core/ids/game_mode.h"
#include "core/ids/pad.h"
#include "core/text_input.h"
#include "game/engine/driver.h"
#include "game/engine/pad.h"
#include "game/engine/rumble.h"
#include "psx/pad/device_choice.h"
#include "psx/pad/pad_frame.h"

using namespace ids;

using Input = InputTest;

// The order of the names matters: a device's place in this list is the number by which players are
// given it, and the keyboard's number changes as gamepads come and go.
static std::vector<std::string> deviceNames() {
    std::vector<std::string> names;
    for (const InputDevice& device : g_controls.devices) names.push_back(device.name);
    return names;
}

TEST_F(Input, PadsComeAndGo) {
    using Names = std::vector<std::string>;
    EXPECT_EQ(deviceNames(), Names{"Keyboard"});
    EXPECT_EQ(Controls_PlayerDevice(0), 0);
    {
        VirtualPad first("Stick"), second("Stick"), third("Other");
        Input_PumpEvents();
        EXPECT_EQ(deviceNames(), (Names{"Stick 1", "Stick 2", "Other", "Keyboard"}));
        // Devices are dealt out in the order of the list, with the keyboard last.
        for (int player = 0; player < PlayerCount; ++player) EXPECT_EQ(Controls_PlayerDevice(player), player);

        ASSERT_TRUE(Controls_SetPlayerAssignment(2, PlayerMode::Disabled));
        ASSERT_TRUE(Controls_SetPlayerAssignment(0, PlayerMode::Pinned, 2));
        third.unplug();
        Input_PumpEvents();
        EXPECT_EQ(deviceNames(), (Names{"Stick 1", "Stick 2", "Keyboard"}));
        EXPECT_EQ(Controls_DeviceKind(Controls_PlayerDevice(0)), DeviceKind::Keyboard);  // the player's own gamepad is gone, and only the keyboard is free
        // Player 0 has pinned a gamepad, so player 1 is the first with the automatic choice and
        // gets the first device.
        EXPECT_EQ(Controls_PlayerDevice(1), 0);
        EXPECT_EQ(Controls_PlayerDevice(2), -1);

        // The menu lists the free devices and the player's own.
        const DeviceChoices choices = ControlsMenu_BuildDeviceList(1);
        // Player 1 has three rows: his own Stick 1, the automatic choice and Disabled. Player 0
        // can't be disabled and so has two. For player 2, who is disabled, the last row is the
        // selected one.
        ASSERT_EQ(choices.rows.size(), 3u);
        EXPECT_EQ(choices.rows[0].device, 0);
        EXPECT_EQ(choices.rows[std::size_t(choices.selected)].mode, PlayerMode::Auto);
        EXPECT_EQ(ControlsMenu_BuildDeviceList(2).selected, int(ControlsMenu_BuildDeviceList(2).rows.size()) - 1);
        EXPECT_EQ(ControlsMenu_BuildDeviceList(0).rows.size(), 2u);

        const VirtualPad again("Other");
        Input_PumpEvents();
        EXPECT_EQ(Controls_DeviceName(Controls_PlayerDevice(0)), "Other");  // a gamepad of the same type takes the place of the removed one
        // The returned gamepad is player 0's again, which frees the keyboard, now number 3. A
        // disabled player is offered it, too.
        EXPECT_EQ(Controls_DevicesForPlayer(2), std::vector<int>{3});
    }
    // The virtual gamepads are unplugged as the block ends, so the pump after it has to notice
    // several removals at once.
    Input_PumpEvents();
    EXPECT_EQ(deviceNames(), Names{"Keyboard"});
    // Keyboard, Stick and Other: the two equal gamepads share one profile.
    EXPECT_EQ(g_controls.profiles.size(), 3u);  // the settings of removed gamepads are kept for the next time
}

TEST_F(Input, AFileOfMappingsCountsButNoEndlessOne) {
    // Makes a GUID of 32 hexadecimal digits, 8 fixed and 24 for the number, so every line of the
    // file stands for another type of gamepad. The buffer has one more place for the end of the
    // string.
    const auto guidOf = [](int number) {
        char text[33];
        std::snprintf(text, sizeof text, "03000000%024x", number);
        return std::string(text);
    };
    // One more than the number of lines that are read: the 5000th must still count, and the 5001st
    // must not.
    constexpr int Lines = 5001;
    std::string text;
    for (int i = 0; i < Lines; ++i) text += guidOf(i + 1) + ",Own,a:b0,platform:Linux,\n";
    WorkFolder::write("gamecontrollerdb.txt", text);
    // The mappings are read when input starts, so it has to be started again now that the file
    // exists.
    Input_Shutdown();
    Input_Init();
    // SDL may know a mapping for a GUID on its own, so only the name `Own` proves that it came
    // from the file. The returned text belongs to the caller, which must free it after the search.
    const auto isKnown = [&](int number) {
        char* const mapping = SDL_GetGamepadMappingForGUID(SDL_StringToGUID(guidOf(number).c_str()));
        const bool isOwn = mapping && std::strstr(mapping, "Own");
        SDL_free(mapping);
        return isOwn;
    };
    EXPECT_TRUE(isKnown(1) && isKnown(Lines - 1));
    EXPECT_FALSE(isKnown(Lines)) << "a sent file with 150,000 lines would delay each start by a minute";
}

TEST_F(Input, APadThatComesBackGetsItsPlayer) {
    using Names = std::vector<std::string>;
    // The same events with two players and with one. With two, One returns to its place in front,
    // since player 0 is still without it. A single player already uses Two, so One is put behind
    // Three and takes nothing away.
    for (const auto& [players, names] : {std::pair(2, Names{"One", "Two", "Three", "Keyboard"}), std::pair(1, Names{"Two", "Three", "One", "Keyboard"})}) {
        Game().playerCount2 = u8(players);
        VirtualPad first("One"), second("Two");
        Input_PumpEvents();
        first.unplug();
        Input_PumpEvents();
        const VirtualPad other("Three");
        Input_PumpEvents();
        EXPECT_EQ(deviceNames(), (Names{"Two", "Three", "Keyboard"}));
        const VirtualPad again("One");
        Input_PumpEvents();
        EXPECT_EQ(deviceNames(), names) << "who plays alone has gone on with the next one";
    }
}

TEST_F(Input, NobodyGetsAnothersKart) {
    VirtualPad first("Stick"), second("Stick");
    Input_PumpEvents();
    const auto deviceOf = [](int player) { return Controls_DeviceName(Controls_PlayerDevice(player)); };
    // Assembles a frame first, because the port's connection only changes then and not when the
    // events are pumped.
    const auto isThere = [](int player) {
        Pad_AssembleFrame();
        return g_padPorts[player].state.connected != 0;
    };
    // From here on two players race, so a lost gamepad must leave its port empty and not move the
    // other player up.
    Game().playerCount = Game().playerCount2 = 2;
    first.unplug();
    Input_PumpEvents();
    // Neither the second player's gamepad nor the keyboard steps in by itself. Only a newly
    // connected gamepad fills the place.
    EXPECT_FALSE(isThere(0));
    EXPECT_TRUE(isThere(1));
    VirtualPad other("Other");
    Input_PumpEvents();
    EXPECT_TRUE(isThere(0)) << "he drives on with the next one";
    EXPECT_EQ(deviceOf(0), "Other");
    EXPECT_EQ(deviceOf(1), "Stick 2");
    // Device 0 is the new gamepad, which player 0 now has. That leaves player 1 his own and the
    // keyboard.
    EXPECT_EQ(Controls_DevicesForPlayer(1), (std::vector{1, 2})) << "and nobody else is offered it";
    other.unplug();
    Input_PumpEvents();
    const VirtualPad third("Third");
    Input_PumpEvents();
    EXPECT_TRUE(isThere(0)) << "the second time, too";
    // With the race over, the frame that isThere assembles deals the devices out anew, and the
    // result has to stay the same.
    Game().gameMode = GameMode::MenuScene;
    EXPECT_TRUE(isThere(0));
    EXPECT_EQ(deviceOf(0), "Third") << "also when they are dealt out anew";
}

TEST_F(Input, OnlyTheOneWhoChoosesDuringARaceGetsAnotherDevice) {
    VirtualPad first("One"), second("Two");
    Input_PumpEvents();
    for (const int other : {2, 3}) ASSERT_TRUE(Controls_SetPlayerAssignment(other, PlayerMode::Disabled));  // leaves the keyboard free
    Game().playerCount = Game().playerCount2 = 2;
    const auto devices = [] { return Controls_DeviceName(Controls_PlayerDevice(0)) + ", " + Controls_DeviceName(Controls_PlayerDevice(1)); };
    // Outside a race, a new choice may shift everybody's device. Here only player 0's may change,
    // and player 1 must keep Two.
    ASSERT_TRUE(Controls_SetPlayerAssignment(0, PlayerMode::Pinned, keyboard()));
    EXPECT_EQ(devices(), "Keyboard, Two");
    ASSERT_TRUE(Controls_SetPlayerAssignment(0, PlayerMode::Auto));
    EXPECT_EQ(devices(), "One, Two");
    first.unplug();
    Input_PumpEvents();
    // The automatic choice would normally take the first gamepad in the list, but player 1 is
    // racing with it, so the free keyboard is taken.
    ASSERT_TRUE(Controls_SetPlayerAssignment(0, PlayerMode::Auto));
    EXPECT_EQ(devices(), "Keyboard, Two") << "the first gamepad is gone";
    // One frame is assembled in the race and one in the menu, as the devices are dealt out anew
    // between the two.
    Pad_AssembleFrame();
    Game().gameMode = GameMode::MenuScene;
    Pad_AssembleFrame();
    EXPECT_EQ(devices(), "Two, Keyboard") << "dealt out anew after the race";
}

TEST_F(Input, WhoLosesHisPadInARaceMayTakeADeviceOfNobodyWhoRaces) {
    VirtualPad first("One"), second("Two");
    Input_PumpEvents();
    // Player 2 has the keyboard but won't race, since only two players do. This is what makes it
    // available below.
    ASSERT_EQ(Controls_PlayerDevice(2), keyboard());
    Game().playerCount = Game().playerCount2 = 2;
    first.unplug();
    Input_PumpEvents();
    const auto offered = Controls_DevicesForPlayer(0);
    // The removed gamepad keeps place 0 during the race, so Two is still number 1. Player 0 is
    // offered that place and the keyboard, but not Two.
    EXPECT_EQ(offered, (std::vector{0, keyboard()}));
    // Pinning the keyboard and choosing automatically must come to the same result: player 2 gives
    // it up and is left with nothing.
    for (const PlayerMode mode : {PlayerMode::Pinned, PlayerMode::Auto}) {
        ASSERT_TRUE(Controls_SetPlayerAssignment(0, mode, keyboard()));
        EXPECT_EQ(Controls_PlayerDevice(0), keyboard());
        EXPECT_EQ(Controls_PlayerDevice(1), 1);
        EXPECT_EQ(Controls_PlayerDevice(2), -1);
    }
    const VirtualPad again("One");
    Input_PumpEvents();
    // The return of his gamepad doesn't take the keyboard from him. He gets the gamepad only when
    // he chooses it.
    EXPECT_EQ(Controls_PlayerDevice(0), keyboard());
    ASSERT_TRUE(Controls_SetPlayerAssignment(0, PlayerMode::Pinned, 0));
    // Place 0 must now hold the newly opened gamepad. The handle from before the removal would
    // count as disconnected.
    EXPECT_TRUE(SDL_GamepadConnected(Controls_DeviceGamepad(Controls_PlayerDevice(0)))) << "the gamepad that was plugged in again";
}

TEST_F(Input, PlayerOneOnlyBorrowsAKeyboardThatAnotherChose) {
    // The file counts players from 1 and the code from 0, so player2 is number 1 below.
    WorkFolder::write("controls.ini", "[Assignment]\nplayer2 = keyboard\n");
    Controls_Load();
    Input_EnumerateDevices();
    Controls_UpdateAssignment();
    EXPECT_EQ(Controls_PlayerDevice(0), keyboard());
    // While the keyboard is borrowed, its owner shows the automatic choice, but the wish from the
    // file is remembered.
    EXPECT_EQ(Controls_PlayerMode(1), PlayerMode::Auto);
    // Saving at this moment must write the remembered wish and not the automatic choice, or one
    // start without gamepads would erase it.
    ASSERT_TRUE(Controls_SaveIni());
    EXPECT_NE(WorkFolder::read("controls.ini").find("player2 = keyboard\n"), std::string::npos);
    const VirtualPad first("One"), second("Two");  // wireless gamepads are often switched on after the game's start
    Input_PumpEvents();
    // With a gamepad for player 0, the keyboard goes back to the player who chose it, and the
    // second gamepad goes to the next player.
    EXPECT_EQ(Controls_PlayerDevice(0), 0);
    EXPECT_EQ(Controls_PlayerDevice(1), keyboard());
    EXPECT_EQ(Controls_PlayerDevice(2), 1);
    ASSERT_TRUE(Controls_SetPlayerAssignment(1, PlayerMode::Auto));
    EXPECT_EQ(Controls_PlayerDevice(1), 1) << "another choice counts";
}

TEST_F(Input, ABorrowedKeyboardThatPlayerOneChoosesIsHis) {
    WorkFolder::write("controls.ini", "[Assignment]\nplayer2 = keyboard\n");
    Controls_Load();
    Input_EnumerateDevices();
    Controls_UpdateAssignment();
    // A deliberate choice ends the loan: the keyboard stays with player 0 even when a gamepad
    // arrives, and the file's wish for the other player no longer counts.
    ASSERT_TRUE(Controls_SetPlayerAssignment(0, PlayerMode::Pinned, keyboard()));
    const VirtualPad pad("One");
    Input_PumpEvents();
    EXPECT_EQ(Controls_PlayerDevice(0), keyboard());
    EXPECT_EQ(Controls_PlayerDevice(1), 0);
}

TEST_F(Input, EqualPadsAreToldApart) {
    VirtualPad first("Stick"), second("Stick");
    Input_PumpEvents();
    // Both gamepads are of the same type, so the type alone can't tell which one was chosen. The
    // place in the list has to count as well.
    ASSERT_TRUE(Controls_SetPlayerAssignment(1, PlayerMode::Pinned, 1));
    EXPECT_EQ(Controls_PlayerDevice(0), 0);
    EXPECT_EQ(Controls_PlayerDevice(1), 1);
    ASSERT_TRUE(Controls_SetPlayerAssignment(0, PlayerMode::Pinned, 0));
    EXPECT_EQ(Controls_PlayerDevice(1), 1) << "both have what they chose";
    first.unplug();
    ASSERT_TRUE(Controls_SetPlayerAssignment(0, PlayerMode::Auto));
    Input_PumpEvents();
    // Player 1's own gamepad moves up from place 1 to 0 when the first one goes. Player 0 has the
    // automatic choice now and must not take it.
    EXPECT_EQ(Controls_PlayerDevice(1), 0) << "the one that is left";
}

TEST_F(Input, PadsReachTheGame) {
    VirtualPad first("One"), second("Two");
    Input_PumpEvents();
    Pad_InitPorts();
    ControllerBlock& block = Pad_Controllers();

    // Every device gets input of its own, so that a mixed-up port would show: buttons and a stick
    // on the first gamepad, a trigger and sticks on the second, a key on the keyboard.
    first.press(SDL_GAMEPAD_BUTTON_SOUTH);
    first.press(SDL_GAMEPAD_BUTTON_DPAD_LEFT);
    first.move(SDL_GAMEPAD_AXIS_RIGHTY, 32767);
    second.move(SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, 32767);
    second.move(SDL_GAMEPAD_AXIS_LEFTX, -32768);
    Controls_SetDeadzone(1, 50);
    // almost half of the stick's way, which lies in the second pad's dead zone
    for (VirtualPad* const pad : {&first, &second}) pad->move(SDL_GAMEPAD_AXIS_RIGHTX, 16000);
    pressKey(SDL_SCANCODE_V);
    Pad_ReplayOrAssemble();
    const u8 packets[] = {0x00, 0x80, 0x00, 0x73, 0x7F, 0xBF, 0xBE, 0xFF, 0x80, 0x80, 0x00, 0x73, 0xFF, 0xFD, 0x80, 0x80, 0x00,
                          0x80, 0x00, 0x73, 0xFF, 0xDF, 0x80, 0x80, 0x80, 0x80, 0xFF, 0xFF, 0xFF, 0xFF, 0x80, 0x80, 0x80, 0x80};
    // If the layout of the packets changes, the build stops here, before the test can report a
    // long list of unequal bytes.
    static_assert(sizeof packets == sizeof block.packets[0]);
    EXPECT_EQ(std::vector<u8>(std::begin(packets), std::end(packets)), std::vector<u8>(std::begin(block.packets[0]), std::end(block.packets[0])));

    Pad_ProcessFrame(block);
    EXPECT_EQ(block.count, 3);
    // The one cross button sets two bits, Cross and CrossCopy, so tests of the game's button state
    // must expect both.
    EXPECT_EQ(block.pads[0].pressed, PadBit::Cross | PadBit::CrossCopy | PadBit::Left);
    // 0 is the left end and not the centre. The first gamepad gets there with its direction
    // button, the second with its stick.
    EXPECT_EQ(block.pads[0].steering, 0);
    EXPECT_EQ(block.pads[1].held, PadBit::R2);
    EXPECT_EQ(block.pads[1].steering, 0);
    // `all` joins the presses of every port, including Circle from the keyboard.
    EXPECT_EQ(block.all.pressed, PadBit::Cross | PadBit::CrossCopy | PadBit::Left | PadBit::R2 | PadBit::Circle);

    Controls_SetDeadzone(1, 0);
    Controls_SetSteering(1, true);  // modern steering is full after about a quarter of the stick's way
    for (VirtualPad* const pad : {&first, &second}) pad->move(SDL_GAMEPAD_AXIS_LEFTX, 10000);
    Pad_AssembleFrame();
    // 10000 / 256 is 39, so normal steering gives 128 + 39 = 167, while the same push with modern
    // steering is already at the right end.
    EXPECT_EQ(g_padPorts[0].state.leftX, 128 + 10000 / 256);
    EXPECT_EQ(g_padPorts[1].state.leftX, 255);

    pressKey(SDL_SCANCODE_LALT);  // while Alt is held, keys press no buttons of the game
    second.unplug();
    Input_PumpEvents();
    Pad_ReplayOrAssemble();
    Pad_ProcessFrame(block);
    // The first gamepad and the keyboard are left. The keyboard still counts as connected, though
    // Alt keeps its V from the game.
    EXPECT_EQ(block.count, 2);
    EXPECT_EQ(block.all.held, PadBit::Cross | PadBit::CrossCopy | PadBit::Left);
    // Cross and Left were already down in the last frame, so they are held but not pressed again.
    EXPECT_EQ(block.all.pressed, 0u);
}

TEST_F(Input, APressBetweenTwoFramesCountsForOneFrame) {
    VirtualPad pad("One");
    Input_PumpEvents();
    ASSERT_EQ(Controls_PlayerDevice(1), keyboard());
    using Buttons = std::pair<u32, u32>;
    const auto frame = [] {
        Pad_AssembleFrame();
        // In the port a 0 bit means pressed, so the value is inverted. The inner cast drops the
        // upper bits, which the inversion sets because it works on an int.
        const auto pressed = [](int port) { return u32(u16(~g_padPorts[port].state.buttons)); };
        return Buttons(pressed(0), pressed(1));
    };
    // Presses and releases everything without a frame in between. By the time of the next frame
    // nothing is down any more, so only the events can tell that there was a press.
    const auto tap = [&](SDL_Keymod keys) {
        for (const bool down : {true, false}) {
            pad.press(SDL_GAMEPAD_BUTTON_SOUTH, down);
            // A trigger rests at the lowest value of its axis and not at 0, as a stick does.
            pad.move(SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, down ? 32767 : -32768);
            SDL_Event event = {};
            event.key.type = down ? SDL_EVENT_KEY_DOWN : SDL_EVENT_KEY_UP;
            event.key.windowID = 1;
            event.key.scancode = SDL_SCANCODE_V;
            event.key.mod = keys;
            event.key.down = down;
            SDL_PushEvent(&event);
            Input_PumpEvents();
        }
    };
    EXPECT_EQ(frame(), Buttons(0, 0));
    tap(SDL_KMOD_NONE);
    EXPECT_EQ(frame(), Buttons(RawPad::Cross | RawPad::R2, RawPad::Circle));
    // A remembered press is used up by one frame, or the button would seem stuck.
    EXPECT_EQ(frame(), Buttons(0, 0));
    tap(SDL_KMOD_LALT);
    EXPECT_EQ(frame(), Buttons(RawPad::Cross | RawPad::R2, 0)) << "a key pressed with Alt is meant for the window";

    pad.move(SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, 32767);
    Input_PumpEvents();
    EXPECT_EQ(frame(), Buttons(RawPad::R2, 0));
    // 30000 still counts as pressed, but the last frame already had this press. It must not be
    // remembered as a new one after the release.
    for (const int value : {30000, -32768}) {
        pad.move(SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, value);
        Input_PumpEvents();
    }
    EXPECT_EQ(frame(), Buttons(0, 0)) << "a trigger on its way back isn't pressed again";

    // A hundred movements with no frame in between. If each of them took up room among the
    // remembered events, the tap that follows could be lost.
    for (int i = 0; i < 100; ++i) {
        pad.move(SDL_GAMEPAD_AXIS_LEFTX, 32000 + i);
        Input_PumpEvents();
    }
    tap(SDL_KMOD_NONE);
    EXPECT_EQ(frame(), Buttons(RawPad::Cross | RawPad::R2, RawPad::Circle)) << "a trembling stick leaves space for buttons";
}

TEST_F(Input, TypingPressesNoButtons) {
    const auto frame = [] {
        Pad_AssembleFrame();
        return u32(u16(~(g_padPorts[0].state.buttons)));
    };
    char text[8] = "";
    pressKey(SDL_SCANCODE_C);
    EXPECT_EQ(frame(), RawPad::Cross);
    TextInput_Begin(text, sizeof text, 0, 0, 10, 10, false);
    // C is still held from before. Opening the text field takes it away from the game at once,
    // without waiting for its release.
    EXPECT_EQ(frame(), 0u);
    pressKey(SDL_SCANCODE_C, false);
    pressKey(SDL_SCANCODE_RETURN);
    TextInput_Stop();
    EXPECT_EQ(frame(), 0u);  // Return has ended the typing and is still held, so it must not count as Start
    pressKey(SDL_SCANCODE_RETURN, false);
    // The release itself must not count either. Only the new press below is a Start.
    EXPECT_EQ(frame(), 0u);
    pressKey(SDL_SCANCODE_RETURN);
    EXPECT_EQ(frame(), RawPad::Start);
    pressKey(SDL_SCANCODE_RETURN, false);
    // This frame lets the game see the release of Return, so that the next press begins from a
    // clean state.
    frame();
    pressKey(SDL_SCANCODE_LALT);
    pressKey(SDL_SCANCODE_RETURN);
    EXPECT_EQ(frame(), 0u);
    // Alt goes up first while Return is still down. The key was pressed together with Alt, so it
    // must not turn into a Start now.
    pressKey(SDL_SCANCODE_LALT, false);
    EXPECT_EQ(frame(), 0u) << "it was for the window";
}

TEST_F(Input, RumbleReachesTheMotors) {
    VirtualPad pad("One");
    Input_PumpEvents();
    Pad_AssembleFrame();
    // The intensity is the motor's byte times 255, but at least 4096 unless the byte is 0. So 16
    // gives 4080, which is raised to 4096, while 17 gives 4335 and 255 gives 65025.
    const struct {
        u8 motor;
        int intensity;
    } cases[] = {{1, 4096}, {16, 4096}, {17, 4335}, {255, 65025}, {0, 0}};
    for (const auto& c : cases) {
        // The second byte always differs from the first. After it has been sent alone, the calls
        // for the two ports without a gamepad use the first byte again, so the motor would return
        // to the first intensity if either of them reached this gamepad.
        const u8 motors[] = {c.motor, u8(255 - c.motor)};
        Pad_Rumble(0, motors, 1);
        EXPECT_EQ(pad.high, c.intensity);
        EXPECT_EQ(pad.low, 0);
        Pad_Rumble(0, motors + 1, 1);
        Pad_Rumble(2, motors, 2);     // this port has no device
        Pad_Rumble(0x10, motors, 2);  // the console's second connector, which has no pads
        EXPECT_NE(pad.high, c.intensity);
    }

    // A kart's rumble also reaches the motors.
    Pad_InitPorts();
    ControllerBlock& block = Pad_Controllers();
    std::vector<Driver> driver(1);
    Pad_ProcessFrame(block);
    // The request only waits in the block at first. Pad_ProcessFrame takes it up and Pad_PollBlank
    // sends it, so both calls are needed in this order. 100 times 255 gives the 25500 below.
    Pad_SetRumbleB(driver[0], 1, 100);
    Pad_ProcessFrame(block);
    Pad_PollBlank();
    EXPECT_EQ(pad.low, 25500);
    EXPECT_EQ(pad.high, 0);
    // The rumble was asked for with a length of 1, so the second frame must switch the motor off
    // and not just stop sending.
    Pad_ProcessFrame(block);
    Pad_PollBlank();
    EXPECT_EQ(pad.low, 0);
    // The rumble is requested before the pause begins, so the pause has to silence one that is
    // already under way.
    Pad_SetRumbleB(driver[0], 9, 100);
    Game().gameMode |= GameMode::Paused;
    Pad_ProcessFrame(block);
    Pad_PollBlank();
    EXPECT_EQ(pad.low, 0) << "nothing shakes in a pause";
    driver[0].driverId = 1;
    // Each player has a bit of his own, and the shift turns the first player's into the second's.
    // The plain assignment also ends the pause.
    Game().gameMode = GameMode::MutePad0 << 1;
    Pad_SetRumbleB(driver[0], 1, 100);
    EXPECT_EQ(block.pads[1].pending1, 0) << "the second player wants none";
    // Flips both bits at once: the second player's goes off and the first player's comes on.
    Game().gameMode ^= GameMode::MutePad0 << 1 | GameMode::MutePad0;
    Pad_SetRumbleB(driver[0], 1, 100);
    EXPECT_EQ(block.pads[1].pending1, 100) << "but the first one";
}

TEST_F(Input, Sticks) {
    // 10 percent of 32767 is 3276.7, so 3276 is the last value inside the dead zone.
    EXPECT_EQ(Axis_ApplyDeadZone(3276, 10), 0);
    // What remains outside the dead zone is stretched over the full range, so that both ends can
    // still be reached.
    EXPECT_EQ(Axis_ApplyDeadZone(32767, 10), 32767);
    EXPECT_EQ(Axis_ApplyDeadZone(-32768, 10), -32768);
    EXPECT_EQ(Axis_ApplyDeadZone(32767, 99), 0);
    EXPECT_EQ(Axis_ApplyDeadZone(-5, 0), -5);
    int before = 0;
    // Goes through the stick's whole way in steps of 64. Steering must never step back, or a
    // steady push would make the kart waver.
    for (int value = -32768; value < 32768; value += 64) {
        const int steering = Stick_ToByte(value, 0, true);
        EXPECT_GE(steering, before);
        // Modern steering has its own rest zone, even with a dead zone of 0: up to 3200 to either
        // side the result is exactly 128.
        EXPECT_TRUE(std::abs(value) > 3200 || steering == 128) << value;
        // From 8600 on the result is full, which is 1 on the left and 255 on the right, both 127
        // away from the centre.
        EXPECT_TRUE(std::abs(value) < 8600 || std::abs(steering - 128) == 127) << value;
        before = steering;
    }
}

TEST_F(Input, ScriptsAreExactToTheFrame) {
    // Each entry is a frame, the buttons and perhaps a length, which is 2 if it isn't given.
    // Entries may overlap: R1 is held in frames 10 to 14, and Start joins it in 12 and 13.
    setenv("VEK_DEV_PAD", "3:XL,10:H:5,12:Z", 1);
    Pad_InitPorts();
    // The counter belongs to the whole program, so it is put back at the end, as is the
    // environment variable. Otherwise later tests would run with this script.
    const int counter = Dev_Switches().frameCounter;
    const auto run = [] {
        std::vector<std::string> packets;
        for (Dev_Switches().frameCounter = 0; Dev_Switches().frameCounter < 20; ++Dev_Switches().frameCounter) {
            Pad_ReplayOrAssemble();
            // The length is given explicitly because the packets may contain zero bytes, which
            // would otherwise end the string.
            packets.emplace_back(reinterpret_cast<const char*>(Pad_Controllers().packets[0]), 10);  // 2 bytes of the adapter and 8 of the first pad
        }
        return packets;
    };
    const std::vector<std::string> first = run();
    VirtualPad pad("Somebody plays meanwhile");
    Input_PumpEvents();
    pad.press(SDL_GAMEPAD_BUTTON_START);
    // While a script runs, real devices must not count, so the held Start button changes nothing
    // in the second run.
    EXPECT_EQ(run(), first);
    for (std::size_t frame = 0; frame < first.size(); ++frame) {
        const u32 held = (frame == 3 || frame == 4 ? RawPad::Cross | RawPad::Left : 0) | (frame >= 10 && frame < 15 ? RawPad::R1 : 0) |
                         (frame == 12 || frame == 13 ? RawPad::Start : 0);
        // Bytes 4 and 5 hold the buttons, the lower byte first, with 0 for pressed. The casts to
        // u8 keep a negative char from filling the upper bits.
        EXPECT_EQ(u8(first[frame][4]) | u8(first[frame][5]) << 8, int(0xFFFF & ~held)) << frame;
    }
    unsetenv("VEK_DEV_PAD");
    Dev_Switches().frameCounter = counter;
}

TEST_F(Input, SnapshotsBringTheReplaysPadsBack) {
    PadPortStates states = {};
    states[1] = {0, 0x73, 0x1234, 1, 2, 3, 4, 1, {}};
    Pad_SetPortStates(states);
    Pad_ReplayOrAssemble();
    EXPECT_EQ(g_padPorts[1].state.buttons, 0x1234);
    PadSnapshot saved;
    // Taken while the replay's states are in force, so the snapshot holds that fact as well as the
    // buttons.
    Pad_Snapshot(saved);

    Pad_ClearOverride();
    Pad_ReplayOrAssemble();
    // Without the replay's states, port 1 has no device, and all its bits are set because nothing
    // is pressed.
    EXPECT_EQ(g_padPorts[1].state.buttons, 0xFFFF);
    PadSnapshot bad = saved;
    // The flag can only be 0 or 1, so any other value marks a damaged snapshot.
    bad.overridden = 2;
    // Gives a view of the snapshot's own memory and no copy, which is why it takes a reference:
    // the view is valid as long as the caller's object.
    const auto bytes = [](const PadSnapshot& s) { return Bytes(reinterpret_cast<const u8*>(&s), sizeof s); };
    EXPECT_FALSE(Pad_RestoreSnapshot(bytes(bad)));
    EXPECT_FALSE(Pad_RestoreSnapshot(bytes(saved).first(111)));
    // The damaged snapshot and the one cut to 111 bytes must be refused before anything is taken
    // over from them.
    EXPECT_EQ(g_padPorts[1].state.buttons, 0xFFFF);
    EXPECT_TRUE(Pad_RestoreSnapshot(bytes(saved)));
    EXPECT_EQ(g_padPorts[1].state.buttons, 0x1234);
    // The restored states must also survive the next frame. If only the port had been restored and
    // not the override, this call would replace them with the real devices.
    Pad_ReplayOrAssemble();
    EXPECT_EQ(g_padPorts[1].state.leftY, 4);
}
