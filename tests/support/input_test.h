// For tests of input devices: keyboard and gamepads as after the program's start, with an empty folder.
#pragma once
#include "game/engine/controller.h"
#include "psx/pad/controls.h"
#include "psx/pad/input_devices.h"
#include "psx/pad/pad_port.h"
#include "tests/support/fresh_game.h"
#include "tests/support/virtual_pad.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

class InputTest : public testing::Test {
protected:
    // `folder` and `game` are built before this body runs. `game` zeroes the globals, so the
    // pointer to the controllers must be set afterwards.
    InputTest() {
        Globals().controllers = &Pad_Controllers();
        Controls_Load();
        Input_Init();
    }
    ~InputTest() override {
        for (int key = 0; key < SDL_SCANCODE_COUNT; ++key) pressKey(key, false);
        Input_Shutdown();
        Controls_Reset();
    }
    // Writes straight into SDL's own key array, which outlasts the test; hence the destructor
    // releases each key.
    static void pressKey(int scancode, bool down = true) { const_cast<bool*>(SDL_GetKeyboardState(nullptr))[scancode] = down; }
    // The keyboard is the last device in the list.
    static int keyboard() { return int(g_controls.devices.size()) - 1; }

    WorkFolder folder;
    FreshGame game;
};
