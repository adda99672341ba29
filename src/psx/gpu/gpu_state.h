// The console GPU's state: how packets are drawn, and which part of video memory is shown.
#pragma once
#include "psx/gpu/environments.h"

struct GpuState {
    DrawEnv draw;
    DispEnv display;
    i32 altMode;  // see `Gpu_SetAltMode`
    u8 maskSet;   // 1: drawn pixels get the mask bit, which is bit 15 in video memory
};
extern GpuState g_gpuState;

// The GPU's part of a save state: its drawing state and video memory.
constexpr u32 kVramStateBytes = 1048708;
int VramState_Write(u8* chunk, u32 size);
int VramState_Read(const u8* chunk, u32 size);
