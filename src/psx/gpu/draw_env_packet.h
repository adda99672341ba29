// Packets that set the draw area, texture page and texture window. Also links packets to an ordering table.
#pragma once
#include "core/types.h"

struct DrawEnv;

inline constexpr u32 DrawEnvPacketWords = 16;
u32 DrawEnv_TextureWindow(const DrawEnv& environment);  // GPU command E2, which makes textures repeat within `DrawEnv::texWindow`
// `packet`: space for `DrawEnvPacketWords` words; the packet isn't linked to a list yet
void DrawEnv_FillPacket(u32* packet, const DrawEnv& environment);

// Returns the packet's token (link_bridge.h). Of an entry's packets, the one that was added last is drawn first.
u32 GpuShim_AddPrim(u32* entry, u32* packet);
