// No race is viewed yet, and no device read: only developers' scripts and the autopilot hold the pads.
#include "states/viewer.h"

#include "core/ids/pad.h"
#include "game/engine/controller.h"
#include "game/world/dev_pad.h"

using namespace ids;

// Builds the controller records of four ports from the output of the developers' pad. For each
// port it starts from an idle pad, lets the override change it, translates the buttons into the
// game's bits and derives the changes since the last frame.
bool Viewer_HoldsFrame() { return false; }
void Viewer_AfterFrame() {}

static u32 toGame(u32 port) {
    // Bits 0x2 and 0x4 have no entry, so they are dropped.
    static constexpr struct {
        u32 port, game;
    } buttons[] = {{0x1, PadBit::Select},      {0x8, PadBit::Start},     {0x10, PadBit::Up},      {0x20, PadBit::Right},   {0x40, PadBit::Down},
                   {0x80, PadBit::Left},       {0x100, PadBit::L2},      {0x200, PadBit::R2},     {0x400, PadBit::L1},     {0x800, PadBit::R1},
                   {0x1000, PadBit::Triangle}, {0x2000, PadBit::Circle}, {0x4000, PadBit::Cross}, {0x8000, PadBit::Square}};
    u32 held = 0;
    for (const auto& button : buttons) held |= port & button.port ? button.game : 0;
    return held;
}

int Pad_ProcessFrame(ControllerBlock& controllers) {
    controllers.all.held = 0;
    for (i32 port = 0; port < 4; ++port) {
        ControllerRecord& pad = controllers.pads[port];
        // An idle pad, which stays in force if the override writes nothing: a set bit means a
        // button that is up.
        DevPadOutput output = {0xFFFF, 128};
        DevPad_Override(port, output);
        // Must be kept before held is overwritten, since pressed and released compare the two.
        pad.previous = pad.held;
        // Inverting makes a set bit mean held: 0xBFFF becomes 0x4000, which is Cross. The cast
        // drops the high bits that the inversion sets in the wider integer.
        pad.held = toGame(u16(~output.buttons));
        pad.pressed = pad.held & ~pad.previous;
        pad.released = pad.previous & ~pad.held;
        pad.steering = output.steering;
        controllers.all.held |= pad.held;
    }
    return 0;
}
