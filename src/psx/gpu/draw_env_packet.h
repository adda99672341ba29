// Packets that set where the following ones are drawn.
#pragma once
#include "core/types.h"

struct DrawEnv;

inline constexpr u32 DrawEnvPacketWords = 16;
u32 DrawEnv_TextureWindow(const DrawEnv& environment);             // the command for its window
void DrawEnv_FillPacket(u32* packet, const DrawEnv& environment);  // with its link cleared

u32 GpuShim_AddPrim(u32* entry, u32* packet);  // in front of the entry's list
