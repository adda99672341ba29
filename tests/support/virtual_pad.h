// A gamepad that exists only in this process, and the input devices in a folder of their own.
#pragma once
#include "game/engine/controller.h"
#include "psx/pad/controls.h"
#include "psx/pad/input_devices.h"
#include "psx/pad/pad_port.h"
#include "tests/support/fresh_game.h"
#include "tests/support/work_folder.h"

#include <SDL3/SDL.h>
#include <gtest/gtest.h>

class VirtualPad {
public:
    explicit VirtualPad(const char* name) {
        SDL_VirtualJoystickDesc desc;
        SDL_INIT_INTERFACE(&desc);
        desc.type = SDL_JOYSTICK_TYPE_GAMEPAD;
        desc.naxes = SDL_GAMEPAD_AXIS_COUNT;
        desc.nbuttons = SDL_GAMEPAD_BUTTON_COUNT;
        desc.vendor_id = 0x1234;
        desc.product_id = 7;
        desc.name = name;
        desc.userdata = this;
        desc.Rumble = [](void* pad, Uint16 low, Uint16 high) {
            static_cast<VirtualPad*>(pad)->low = low;
            static_cast<VirtualPad*>(pad)->high = high;
            return true;
        };
        id = SDL_AttachVirtualJoystick(&desc);
        m_joystick = SDL_OpenJoystick(id);
        for (const SDL_GamepadAxis trigger : {SDL_GAMEPAD_AXIS_LEFT_TRIGGER, SDL_GAMEPAD_AXIS_RIGHT_TRIGGER}) move(trigger, SDL_MIN_SINT16);
    }
    ~VirtualPad() { unplug(); }
    VirtualPad(const VirtualPad&) = delete;
    VirtualPad& operator=(const VirtualPad&) = delete;

    void press(SDL_GamepadButton button, bool down = true) { SDL_SetJoystickVirtualButton(m_joystick, button, down); }
    void move(SDL_GamepadAxis axis, int value) { SDL_SetJoystickVirtualAxis(m_joystick, axis, Sint16(value)); }
    void unplug() {
        if (!m_joystick) return;
        SDL_CloseJoystick(m_joystick);
        SDL_DetachVirtualJoystick(id);
        m_joystick = nullptr;
    }

    SDL_JoystickID id;
    int low = -1, high = -1;  // what the motors were told last

private:
    SDL_Joystick* m_joystick;
};

// As the program has them after its start.
class InputTest : public testing::Test {
protected:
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
    static void pressKey(int scancode, bool down = true) { const_cast<bool*>(SDL_GetKeyboardState(nullptr))[scancode] = down; }
    static int keyboard() { return int(g_controls.devices.size()) - 1; }

    WorkFolder folder;
    FreshGame game;
};
