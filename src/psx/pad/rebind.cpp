/*
 * Changes one control or one keyboard shortcut in steps that Controls_PollRebind advances from
 * frame to frame. begin takes the old code out of the binding and keeps it in s_rebind. Then the
 * player releases everything, presses and releases the new input, and confirms, upon which commit
 * stores it. Cancelling, running out of time or losing the device puts the old code back.
 */
#include "psx/pad/rebind.h"

#include "psx/pad/binding_names.h"

#include <algorithm>
#include <utility>

namespace {
enum class Step { Idle, WaitForRelease, WaitForInput, WaitForConfirmation, Captured };  // `Captured`: the new input is still held
constexpr int MostPolls = 180;

struct Rebind {
    Step step = Step::Idle;
    int device = -1;
    i32 deviceId = 0;
    int profile = -1;
    int control = -1, shortcut = -1;  // what is being changed; one of these two is -1
    i32 before = Unbound, captured = Unbound;
    int polls = 0;
};
Rebind s_rebind;

// The binding that is being changed. Null: the device has no profile.
i32* slot() {
    if (s_rebind.shortcut >= 0) return &g_controls.shortcuts[std::size_t(s_rebind.shortcut)];
    return s_rebind.profile < 0 ? nullptr : &g_controls.profiles[std::size_t(s_rebind.profile)].bindings[std::size_t(s_rebind.control)];
}

// The list may be rebuilt during a rebind, and then the index alone could mean another device.
bool deviceIsThere() { return s_rebind.device < int(g_controls.devices.size()) && g_controls.devices[std::size_t(s_rebind.device)].id == s_rebind.deviceId; }

void Rebind_RestorePrevious() {  // also for a device that is gone, since the device may come back
    // Fills only a binding that is still empty, so a code that was set in the meantime survives.
    if (i32* const binding = slot(); binding && *binding == Unbound) *binding = s_rebind.before;
}

bool begin(int device, int control, int shortcut) {
    // A rebind that is still running has to give back its old code before s_rebind is overwritten.
    Controls_CancelRebind();
    if (Controls_DeviceKind(device) == DeviceKind::None) return false;
    const InputDevice& asked = g_controls.devices[std::size_t(device)];
    s_rebind = {Step::WaitForRelease, device, asked.id, asked.profile, control, shortcut};
    i32* const binding = slot();
    if (!binding) {
        s_rebind = {};
        return false;
    }
    // From here on, the old code exists only in s_rebind.
    s_rebind.before = std::exchange(*binding, Unbound);
    return true;
}

// Cross and circle confirm with their old buttons, even if one of them is being changed.
i32 bindingBefore(Control::Id control) { return control == s_rebind.control ? s_rebind.before : Controls_Binding(s_rebind.device, control); }
bool isHeld(Control::Id control) { return Controls_IsBindingHeld(s_rebind.device, bindingBefore(control)); }

// If another control already has the new button, the two controls exchange their buttons: one button for both confirming and going back would lock the menus. A
// button and a stick may share an axis.
void changePlaces(Bindings& bindings, const Rebind& rebind, i32 code) {
    const auto firstAxis = bindings.begin() + Control::LeftX;
    const bool isAxis = rebind.control >= Control::LeftX;
    // With cross on 10 and circle on 20, giving cross 20 puts circle on 10. Only buttons or only
    // axes are searched, depending on the control.
    std::replace(isAxis ? firstAxis : bindings.begin(), isAxis ? bindings.end() : firstAxis, code, rebind.before);
    // Comes after the replacement, which would otherwise turn the new code back into the old one.
    bindings[std::size_t(rebind.control)] = code;
}

bool takesMenuButton(i32 code) {
    Bindings bindings;
    // The change is tried on a copy in which the emptied binding has its old code again. A
    // shortcut is tried as if it took its key from each control that has it.
    for (int i = 0; i < Control::Count; ++i) bindings[std::size_t(i)] = bindingBefore(Control::Id(i));
    if (s_rebind.shortcut < 0)
        changePlaces(bindings, s_rebind, code);
    else
        std::ranges::replace(bindings, code, Unbound);
    return Controls_FindMissing(Controls_DeviceKind(s_rebind.device), bindings) >= 0;
}

bool mayCapture(i32 code) {
    if (code == Unbound || takesMenuButton(code)) return false;
    const DeviceKind kind = Controls_DeviceKind(s_rebind.device);
    if (kind == DeviceKind::Keyboard && s_rebind.shortcut < 0 && Input_IsWindowKey(code)) return false;
    return Controls_BindingFromName(kind, Controls_BindingName(kind, code, false)) == code;  // other codes couldn't be stored in controls.ini
}

void commit() {
    // Emptied first, so that nothing called below finds a rebind still running.
    const Rebind done = std::exchange(s_rebind, {});
    if (done.shortcut >= 0) return Controls_SetShortcut(done.shortcut, done.captured);
    changePlaces(g_controls.profiles[std::size_t(done.profile)].bindings, done, done.captured);
    Controls_SetBinding(done.device, done.control, done.captured);
}
}  // namespace

bool Controls_BeginRebindButton(int device, int control) { return control >= 0 && control < Control::Count && begin(device, control, -1); }

bool Controls_BeginRebindShortcut(int shortcut) {
    const auto& devices = g_controls.devices;
    // Shortcuts belong to the keyboard, so the rebind listens to that device.
    const auto keyboard = std::find_if(devices.begin(), devices.end(), [](const InputDevice& d) { return d.kind == DeviceKind::Keyboard; });
    return shortcut >= 0 && shortcut < Shortcut::Count && keyboard != devices.end() && begin(int(keyboard - devices.begin()), -1, shortcut);
}

void Controls_CancelRebind() {
    // Must come before s_rebind is emptied, since slot finds the binding through it.
    if (s_rebind.step != Step::Idle) Rebind_RestorePrevious();
    s_rebind = {};
}

bool Controls_IsRebinding() { return s_rebind.step != Step::Idle; }
bool Controls_IsConfirming() { return s_rebind.step == Step::Captured || s_rebind.step == Step::WaitForConfirmation; }

RebindResult Controls_PollRebind() {
    Rebind& r = s_rebind;
    if (r.step == Step::Idle) return RebindResult::Waiting;
    const bool isThere = deviceIsThere();
    // The polls of all steps count together, so 180 is the limit for the whole rebind: three
    // seconds at 60 frames per second. A lost device gives Waiting, and only Controls_IsRebinding
    // tells that the rebind has ended.
    if (!isThere || ++r.polls > MostPolls) {
        Controls_CancelRebind();
        return isThere ? RebindResult::TimedOut : RebindResult::Waiting;
    }
    const i32 held = Controls_FindHeldInput(r.device);
    switch (r.step) {
    // The button that started the rebind may still be down, and would otherwise be captured at
    // once.
    case Step::WaitForRelease:
        if (held == Unbound) r.step = Step::WaitForInput;
        break;
    case Step::WaitForInput:
        if (!mayCapture(held)) break;
        r.captured = held;
        r.step = Step::Captured;
        break;
    // If the new input is the old cross or circle button, it would confirm itself without this
    // release.
    case Step::Captured:
        if (held == Unbound) r.step = Step::WaitForConfirmation;
        break;
    // WaitForConfirmation. Other inputs are ignored here, and the captured code can no longer
    // change.
    default:
        if (!isHeld(Control::Cross) && !isHeld(Control::Circle)) break;
        commit();
        return RebindResult::Done;
    }
    return RebindResult::Waiting;
}

std::string Controls_ConfirmLabel() {
    const i32 cross = bindingBefore(Control::Cross);
    // Without a button for cross, circle is the one that can confirm.
    return Controls_CodeLabel(s_rebind.device, cross == Unbound ? bindingBefore(Control::Circle) : cross);
}

std::string Controls_ConflictLabel() {
    if (!Controls_IsConfirming() || Controls_DeviceKind(s_rebind.device) != DeviceKind::Keyboard) return "";
    // Shortcuts come first, so a key that a shortcut and a control share is reported as the
    // shortcut's.
    for (int i = 0; i < Shortcut::Count; ++i)
        if (i != s_rebind.shortcut && Controls_ShortcutKey(i) == s_rebind.captured) return std::string(Controls_ShortcutLabel(i));
    for (int i = 0; i < Control::Count; ++i)
        if (i != s_rebind.control && Controls_Binding(s_rebind.device, i) == s_rebind.captured) return std::string(Controls_ControlLabel(i));
    return "";
}
