/*
 * Holds the four ports and copies them into the buffers that the game reads. A change to a port
 * reaches the game only through Pad_FillReceiveBuffers. A replay's states are kept apart in
 * s_override, and Pad_UseOverride writes them over the ports at each call until the override is
 * cleared.
 */
#include "psx/pad/pad_port.h"

#include <algorithm>
#include <cstring>
#include <utility>

PadPort g_padPorts[PadPortCount];

namespace {
constexpr u32 SnapshotMagic = 0x494B4556, SnapshotVersion = 3;  // the bytes "VEKI"
constexpr PadPortState NoPad = {0xFF, 0xFF, 0xFFFF, 0x80, 0x80, 0x80, 0x80, 0, {}};

void* s_buffers[2];
struct {
    u32 active;
    PadPortStates states;
} s_override;

void install(const PadPortStates& states) {
    for (int i = 0; i < PadPortCount; ++i) g_padPorts[i].state = states[i];
}
}  // namespace

void Pad_ResetPort(int port) { g_padPorts[port] = {NoPad, -1}; }

void Pad_SetBuffer(int index, void* buffer) {
    if (index != 0 && index != 1) return;
    s_buffers[index] = buffer;
    Pad_FillReceiveBuffers();
}
void Pad_ForgetBuffers() { s_buffers[0] = s_buffers[1] = nullptr; }

// As on the console: an adapter for four pads in the first socket, and nothing in the second.
void Pad_FillReceiveBuffers() {
    constexpr u8 adapter[] = {0x00, 0x80}, empty[] = {0xFF, 0xFF, 0xFF, 0xFF, 0x80, 0x80, 0x80, 0x80};
    if (u8* out = static_cast<u8*>(s_buffers[0])) {
        out = std::copy(std::begin(adapter), std::end(adapter), out);
        // Only the first 8 of the 12 bytes go out. The exchange passes the old position and moves
        // out on, so the pads begin at 2, 10, 18 and 26.
        for (const PadPort& port : g_padPorts) std::memcpy(std::exchange(out, out + 8), &port.state, 8);
    }
    if (s_buffers[1]) std::memcpy(s_buffers[1], empty, sizeof empty);
}

// The mask keeps the index within the four ports; bit 0x10 stands for the second socket, which is
// empty.
int Pad_TypeOf(int port) { return g_padPorts[port & 3].state.connected && !(port & 0x10) ? 6 : 0; }

void Pad_GetPortStates(PadPortStates& out) {
    for (int i = 0; i < PadPortCount; ++i) out[i] = g_padPorts[i].state;
}
void Pad_SetPortStates(const PadPortStates& in) {
    s_override.active = 1;
    std::copy(std::begin(in), std::end(in), s_override.states);
    Pad_UseOverride();
}
void Pad_ClearOverride() { s_override.active = 0; }

bool Pad_UseOverride() {
    if (!s_override.active) return false;
    install(s_override.states);
    Pad_FillReceiveBuffers();
    return true;
}

void Pad_Snapshot(PadSnapshot& out) {
    out = {SnapshotMagic, SnapshotVersion, PadSnapshotSize, s_override.active, {}, {}};
    std::copy(std::begin(s_override.states), std::end(s_override.states), out.overrideStates);
    Pad_GetPortStates(out.states);
}

bool Pad_RestoreSnapshot(Bytes record) {
    PadSnapshot in;
    if (record.size() < sizeof in) return false;
    std::memcpy(&in, record.data(), sizeof in);
    // Checked before anything is changed, so a refused record leaves ports and override as they
    // were.
    if (in.magic != SnapshotMagic || in.version != SnapshotVersion || in.size != PadSnapshotSize || in.overridden > 1) return false;
    s_override.active = in.overridden;
    std::copy(std::begin(in.overrideStates), std::end(in.overrideStates), s_override.states);
    // The port's device isn't part of the record and stays as it is.
    install(in.states);
    Pad_FillReceiveBuffers();
    return true;
}
