// A simulated gamepad that only this process can see.
#pragma once
#include <SDL3/SDL.h>

// Attaches a virtual joystick to SDL and keeps it open, so that a test can press its buttons and
// see what the motors were told. SDL's joystick subsystem must be running first. The object can't
// be copied, because SDL holds its address for the rumble callback.
class VirtualPad {
public:
    explicit VirtualPad(const char* name, bool canRumble = true) {
        SDL_VirtualJoystickDesc desc;
        // Clears the description and sets its version, so it must come before the other fields.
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
        // Without the callback, SDL reports a pad that can't rumble.
        if (!canRumble) desc.Rumble = nullptr;
        id = SDL_AttachVirtualJoystick(&desc);
        m_joystick = SDL_OpenJoystick(id);
        // A trigger at rest is at the lowest value; 0 would be half pressed.
        for (const SDL_GamepadAxis trigger : {SDL_GAMEPAD_AXIS_LEFT_TRIGGER, SDL_GAMEPAD_AXIS_RIGHT_TRIGGER}) move(trigger, SDL_MIN_SINT16);
    }
    ~VirtualPad() { unplug(); }
    VirtualPad(const VirtualPad&) = delete;
    VirtualPad& operator=(const VirtualPad&) = delete;

    // SDL applies the new state at its next joystick update, not at once.
    void press(SDL_GamepadButton button, bool down = true) { SDL_SetJoystickVirtualButton(m_joystick, button, down); }
    void move(SDL_GamepadAxis axis, int value) { SDL_SetJoystickVirtualAxis(m_joystick, axis, Sint16(value)); }
    void unplug() {
        // Makes a second call harmless, such as the destructor's after a test has unplugged the
        // pad.
        if (!m_joystick) return;
        SDL_CloseJoystick(m_joystick);
        SDL_DetachVirtualJoystick(id);
        m_joystick = nullptr;
    }

    SDL_JoystickID id;
    int low = -1, high = -1;  // last values sent to the motors; -1: none yet

private:
    SDL_Joystick* m_joystick;
};
