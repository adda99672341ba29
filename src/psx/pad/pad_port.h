// The console's four pad ports and the two buffers in which the game reads them.
#pragma once
#include "core/digest.h"
#include "core/types.h"

inline constexpr int PadPortCount = 4;

struct PadPortState {  // the first eight bytes are what the console's controllers answer
    u8 status, type;   // 0 and 0x73: an analogue pad; both 0xFF: none
    u16 buttons;       // `RawPad` bits, each 0 while pressed
    u8 rightX, rightY, leftX, leftY;
    u8 connected, spare[3];
};
static_assert(sizeof(PadPortState) == 12);

struct PadPort {
    PadPortState state;
    i32 device;  // index in `g_controls.devices`; -1: none
};
extern PadPort g_padPorts[PadPortCount];

void Pad_ResetPort(int port);
// Buffer 0 has 34 bytes, for the four pads; buffer 1 has 8, for the console's second socket.
void Pad_SetBuffer(int index, void* buffer);
void Pad_FillReceiveBuffers();
int Pad_TypeOf(int port);  // 6: an analogue pad; 0: none

// Between `Pad_SetPortStates` and `Pad_ClearOverride`, a replay sets the pads.
using PadPortStates = PadPortState[PadPortCount];
void Pad_GetPortStates(PadPortStates& out);
void Pad_SetPortStates(const PadPortStates& in);
void Pad_ClearOverride();
bool Pad_UseOverride();  // false: no replay sets the ports

struct PadSnapshot {  // chunk "INPT" of a save state
    u32 magic, version, size, overridden;
    PadPortStates overrideStates, states;
};
static_assert(sizeof(PadSnapshot) == 112);
inline constexpr u32 PadSnapshotSize = sizeof(PadSnapshot);
void Pad_Snapshot(PadSnapshot& out);
bool Pad_RestoreSnapshot(Bytes record);

void Pad_ForgetBuffers();  // call at the end of the program
