// The console's four pad ports and the two buffers in which the game reads them.
#pragma once
#include "core/digest.h"
#include "core/types.h"

inline constexpr int PadPortCount = 4;

struct PadPortState {  // the first eight bytes as the console's controllers answer
    u8 status, type;   // 0 and 0x73: an analogue pad; 0xFF none
    u16 buttons;       // RawPad, 0 while pressed
    u8 rightX, rightY, leftX, leftY;
    u8 connected, spare[3];
};
static_assert(sizeof(PadPortState) == 12);

struct PadPort {
    PadPortState state;
    i32 device;  // of the input devices, -1 none
};
extern PadPort g_padPorts[PadPortCount];

void Pad_ResetPort(int port);
void Pad_SetBuffer(int index, void* buffer);  // 34 and 8 bytes
void Pad_FillReceiveBuffers();
int Pad_TypeOf(int port);  // 6 an analogue pad, 0 none

// A replay gives the ports in place of the devices.
using PadPortStates = PadPortState[PadPortCount];
void Pad_GetPortStates(PadPortStates& out);
void Pad_SetPortStates(const PadPortStates& in);
void Pad_ClearOverride();
bool Pad_UseOverride();  // the replay's pads are in the ports; false when the devices count

struct PadSnapshot {  // chunk "INPT" of a save state
    u32 magic, version, size, overridden;
    PadPortStates overrideStates, states;
};
static_assert(sizeof(PadSnapshot) == 112);
inline constexpr u32 PadSnapshotSize = sizeof(PadSnapshot);
void Pad_Snapshot(PadSnapshot& out);
bool Pad_RestoreSnapshot(Bytes record);

void Pad_ForgetBuffers();  // at the end
