// Packets that set the draw area, texture page, texture window and more for the packets after them. Also adds packets of any kind to an ordering table.
#pragma once
#include "core/types.h"

struct DrawEnv;

inline constexpr u32 DrawEnvPacketWords = 16;
u32 DrawEnv_TextureWindow(const DrawEnv& environment);  // GPU command E2, which makes textures repeat within DrawEnv::texWindow
// Writes the settings as a packet that isn't linked to a list yet. packet: space for DrawEnvPacketWords words.
void DrawEnv_FillPacket(u32* packet, const DrawEnv& environment);

// Adds a packet to an entry of the ordering table. Returns the packet's token, which is the number that stands for its address (link_bridge.h). Of an entry's
// packets, the one that was added last is drawn first.
u32 GpuShim_AddPrim(u32* entry, u32* packet);
