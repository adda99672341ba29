/*
 * Turns the packets that the controller ports deliver into held buttons, axes and edges for each
 * pad. Pad_ProcessFrame fixes the order: packets are assigned to pads, buttons decoded, then axes,
 * which depend on the buttons, then edges, and at last everything is merged into one record for
 * all pads. Pad_DecodeButtons saves the old buttons before it overwrites them, so it must run once
 * before each Pad_UpdateEdges.
 */
#include "game/engine/pad.h"

#include "core/ids/game_mode.h"
#include "core/ids/pad.h"
#include "game/asks/recording.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/rumble.h"
#include "psx/pad/input_devices.h"
#include "psx/pad/pad_port.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

using namespace ids;

namespace {
constexpr int AdapterPads = 4, PacketSize = 8, FirstPacket = 2;
constexpr i16 Middle = 128;

// The second byte of a controller's packet.
enum PadType : u8 { Twist = 0x23, Flight = 0x53, Analogue = 0x73, Adapter = 0x80, Wheel = 0xE3 };

struct ButtonRow {
    u32 raw, flight;  // bits in the packet's two button bytes; a flight stick's bits are shifted to the upper half
    u32 bit;
};
constexpr ButtonRow ButtonMap[] = {
    {RawPad::swapped(RawPad::Up), 0x10000000, PadBit::Up},
    {RawPad::swapped(RawPad::Down), 0x40000000, PadBit::Down},
    {RawPad::swapped(RawPad::Left), 0x80000000, PadBit::Left},
    {RawPad::swapped(RawPad::Right), 0x20000000, PadBit::Right},
    {RawPad::swapped(RawPad::Triangle), 0x80000, PadBit::Triangle},
    {RawPad::swapped(RawPad::Cross), 0x400000, PadBit::Cross | PadBit::CrossCopy},
    {RawPad::swapped(RawPad::Square), 0x40000, PadBit::Square | PadBit::SquareCopy},
    {RawPad::swapped(RawPad::Circle), 0x200000, PadBit::Circle},
    {RawPad::swapped(RawPad::L2), 0x10000, PadBit::L2 | PadBit::L2Copy},
    {RawPad::swapped(RawPad::R2), 0x800000, PadBit::R2},
    {RawPad::swapped(RawPad::Start), 0x8000000, PadBit::Start},
    {RawPad::swapped(RawPad::Select), 0x1000000, PadBit::Select},
    {RawPad::swapped(RawPad::L1), 0x20000, PadBit::L1},
    {RawPad::swapped(RawPad::R1), 0x100000, PadBit::R1},
    {RawPad::swapped(RawPad::L3), 0x2000000, PadBit::L3},
    {RawPad::swapped(RawPad::R3), 0x4000000, PadBit::R3},
};

u32 rawButtons(const u8* packet) {
    // A pressed button is a 0 bit in the packet, hence the inversion: the bytes 0xFF and 0xBF give
    // 0x0040. The cast drops the upper bits that the inversion sets in the int.
    u32 raw = u16(~(packet[2] << 8 | packet[3]));
    // In the upper half these bits can only meet the `flight` column of ButtonMap, so one test
    // serves both layouts: 0x0040 becomes 0x400000, which is Cross.
    if (packet[1] == Flight) return raw << 16;
    if (packet[1] != Twist) return raw;
    constexpr u8 Pressed = 0x41;
    constexpr u32 buttons[] = {RawPad::Cross, RawPad::Square, RawPad::L1};  // these buttons report how far they are pressed
    for (int i = 0; i < 3; ++i)
        if (packet[5 + i] >= Pressed) raw |= RawPad::swapped(buttons[i]);
    return raw;
}

u32 gameButtons(const u8* packet) {
    const u32 raw = rawButtons(packet);
    u32 held = 0;
    for (const ButtonRow& row : ButtonMap)
        if (raw & (row.raw | row.flight)) held |= row.bit;
    return held;
}

// The farther the player turns the wheel, the harder the wheel pushes back.
void readWheel(ControllerRecord& pad, const u8* packet) {
    // The turn is a signed 16-bit number, low byte first, with 0 in the middle.
    const i32 turn = i16(packet[4] | packet[5] << 8), dead = pad.calibration ? pad.calibration->saturation : 0;
    const i32 right = (turn - dead) * 8;
    // Both sides give the same level: with a dead zone of 10, a turn of 40 gives (40 - 10) * 8 -
    // 80 = 160, and -40 gives (40 - 10 - 10) * 8 = 160. From 336 on, the right side would exceed
    // 255.
    pad.wheelLevel = u8(turn < 0 ? Math_Clamp((-turn - dead - 10) * 8, 0, 255) : right < 336 ? Math_Max(right - 80, 0) : 255);
    pad.axis[0] = i16(Math_Clamp(turn + Middle, 0, 255));
}

// A stick that is all the way down for a single frame is taken for a fault of the packet.
i16 steadyVertical(ControllerRecord& pad, u8 vertical) {
    // The raw value is remembered even when it is rejected, so a second 255 passes: 120, 255, 255
    // is read as 120, 120, 255.
    const i16 before = std::exchange(pad.previousVertical, vertical);
    return vertical == 255 && before != 255 ? before : i16(vertical);
}

bool readAxes(ControllerRecord& pad, const u8* packet) {  // true: the pad is analogue
    // Types that report fewer axes leave the others in the middle.
    std::fill(std::begin(pad.axis), std::end(pad.axis), Middle);
    switch (packet[1]) {
    case Twist: pad.axis[0] = packet[4]; return true;
    case Wheel: readWheel(pad, packet); return true;
    case Flight:
    case Analogue:
        // Axes 0 and 1, which steer, are in the last two bytes of the packet; the other stick
        // comes before them.
        pad.axis[0] = packet[6];
        pad.axis[1] = steadyVertical(pad, packet[7]);
        pad.axis[2] = packet[4];
        pad.axis[3] = packet[5];
        return true;
    default: return false;
    }
}

i16 directionOf(i16 now, u32 held, u32 low, u32 high, i16 stick) {
    constexpr i32 Step = 255;
    // A held direction button beats the stick, and `low` wins if both are held. The step spans the
    // whole range of the axis.
    return held & low ? i16(Math_StepToward(0, now, Step)) : held & high ? i16(Math_StepToward(255, now, Step)) : stick;
}

void clearButtons(ControllerRecord& pad) { pad.held = pad.pressed = pad.released = 0; }

void release(ControllerRecord& pad) {
    clearButtons(pad);
    std::fill(std::begin(pad.axis), std::end(pad.axis), Middle);
    pad.steering = pad.vertical = Middle;
}

// Merges buttons only, not axes. If one pad holds a button and another presses it, the button
// counts as both held and pressed here.
void combine(ControllerBlock& block) {
    ControllerRecord& all = block.all;
    clearButtons(all);
    all.previous = 0;
    for (int i = 0; i < block.count; ++i) {
        const ControllerRecord& pad = block.pads[i];
        all.held |= pad.held;
        all.pressed |= pad.pressed;
        all.released |= pad.released;
        all.previous |= pad.previous;
    }
}
}  // namespace

void Pad_InitPorts() {
    ControllerBlock& block = Pad_Controllers();
    for (ControllerRecord& pad : block.pads) {
        pad.actuatorState = 0;
        pad.motorA = pad.motorB = 0;
    }
    // Marks that no ports were assigned yet, so the first Pad_AssignPorts doesn't report an
    // unplugged pad.
    block.mask = u32(-1);
    for (int i = 0; i < 2; ++i) Pad_SetBuffer(i, block.packets[i]);
}

bool Pad_AssignPorts(ControllerBlock& block) {
    const u8 *const first = block.packets[0], *const second = block.packets[1];
    // A first byte of 0 marks a valid packet. An adapter in the first port takes over all four
    // pads, and the second port is then ignored.
    const bool hasAdapter = first[0] == 0 && first[1] == Adapter;
    const int handled = hasAdapter ? AdapterPads : 2;
    u32 mask = 0;
    block.count = 0;
    for (int i = 0; i < int(std::size(block.pads)); ++i) {
        ControllerRecord& pad = block.pads[i];
        // The adapter's packets follow one another after its two leading bytes: pad 3 starts at 2
        // + 3 * 8 = 26.
        const u8* const packet = i >= handled ? nullptr : hasAdapter ? first + FirstPacket + i * PacketSize : i ? second : first;
        const bool isNew = !pad.packet;
        pad.packet = packet && packet[0] == 0 ? packet : nullptr;
        if (!pad.packet) continue;
        // Done only when a pad appears, not in each frame; `isNew` was read before the packet was
        // replaced.
        if (isNew) Rumble_SetNeeds(pad);
        pad.slotCode = i16(hasAdapter ? i : 12 * i);
        mask |= 1u << i;
        // One more than the index of the last connected pad, not the number of pads: with only the
        // second one plugged in it is 2. Loops up to `count` must therefore still check `packet`.
        block.count = i + 1;
    }
    const u32 before = std::exchange(block.mask, mask);
    // True only if a pad that was there is gone: 0b11 before and 0b01 now leaves 0b10. A newly
    // plugged pad doesn't count.
    return before != u32(-1) && before & ~mask;
}

u32 Pad_DecodeButtons(ControllerBlock& block) {
    constexpr u16 LongestIdle = 65000;
    u32 any = 0;
    for (ControllerRecord& pad : block.pads) {
        pad.previous = pad.held;
        if (!pad.packet) {
            pad.held = pad.previous = 0;
            continue;
        }
        pad.held = gameButtons(pad.packet.get());
        // Frames without input. The limit keeps the 16-bit counter from wrapping to 0, which would
        // look like fresh input.
        pad.idle = pad.held ? 0 : u16(std::min<int>(pad.idle + 1, LongestIdle));
        any |= pad.held;
    }
    return any;
}

void Pad_DecodeAnalog(ControllerBlock& block) {
    constexpr int Moved = 48;
    for (ControllerRecord& pad : block.pads) {
        if (!pad.packet) {
            std::fill(std::begin(pad.axis), std::end(pad.axis), Middle);
            pad.steering = pad.vertical = Middle;
            continue;
        }
        const bool isAnalogue = readAxes(pad, pad.packet.get());
        // Moving a stick also ends idleness; small deviations up to 48 are taken for a stick at
        // rest.
        if (std::any_of(std::begin(pad.axis), std::end(pad.axis), [](i16 axis) { return std::abs(axis - Middle) > Moved; })) pad.idle = 0;
        pad.steering = directionOf(pad.steering, pad.held, PadBit::Left, PadBit::Right, isAnalogue ? pad.axis[0] : Middle);
        pad.vertical = directionOf(pad.vertical, pad.held, PadBit::Up, PadBit::Down, isAnalogue ? pad.axis[1] : Middle);
    }
}

u32 Pad_UpdateEdges(ControllerBlock& block) {
    constexpr i16 Low = 32, High = 224;
    u32 any = 0;
    for (int i = 0; i < block.count; ++i) {
        ControllerRecord& pad = block.pads[i];
        pad.pressed = pad.released = 0;
        if (!pad.packet) continue;
        if (Globals().stickAsDpad) {
            const i16 x = pad.axis[0], y = pad.axis[1];
            // Joins the held buttons before the edges are found, and is saved as `previous` in the
            // next frame. A stick kept to one side is thus pressed once, not again in each frame.
            pad.held |= (x < Low ? PadBit::Left : x > High ? PadBit::Right : 0) | (y < Low ? PadBit::Up : y > High ? PadBit::Down : 0);
        }
        // With 0b0011 before and 0b0110 now, 0b0100 is pressed and 0b0001 released.
        pad.pressed = pad.held & ~pad.previous;
        pad.released = pad.previous & ~pad.held;
        any |= pad.held;
    }
    return any;
}

u32 Pad_ProcessFrame(ControllerBlock& block) {
    Pad_AssignPorts(block);
    u32 any = Pad_DecodeButtons(block);
    Pad_DecodeAnalog(block);
    // Pad_UpdateEdges stops at `count`, so old edges of pads beyond it have to be cleared here.
    for (int i = block.count; i < int(std::size(block.pads)); ++i) release(block.pads[i]);
    any |= Pad_UpdateEdges(block);
    // Needs the finished edges of each pad.
    combine(block);
    Viewer_Input(block.pads[0]);
    Pad_UpdateRumble(block);
    return any;
}

int Input_Players() { return Game().playerCount2; }
bool Input_ArePlacesTaken() { return Game().playerCount > 1 && !(Game().gameMode & GameMode::MenuScene); }

void Pad_PollBlank() { Pad_UpdateActuators(*Globals().controllers); }
