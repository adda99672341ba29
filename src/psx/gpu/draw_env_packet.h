// Packets that set the draw area, texture page, texture window and more for the packets after them. Also adds packets of any kind to an ordering table.
#pragma once
#include "core/types.h"

struct DrawEnv;

inline constexpr u32 DrawEnvPacketWords = 16;
u32 DrawEnv_TextureWindow(const DrawEnv& environment);             // command word for the texture window
void DrawEnv_FillPacket(u32* packet, const DrawEnv& environment);  // also clears the packet's link

u32 GpuShim_AddPrim(u32* entry, u32* packet);  // entry: of the ordering table. Puts the packet first in the entry's list; returns the packet's token
