// Packets that set where the following ones are drawn: each view of a split screen begins with one.
#pragma once
#include "core/types.h"

struct CameraView;
struct DisplayBuffer;
struct DrawEnv;
struct GameState;
struct VramRect;

inline constexpr u32 DrawEnvPacketWords = 16;
u32 DrawEnv_TextureWindow(const DrawEnv& environment);             // the command for its window
void DrawEnv_FillPacket(u32* packet, const DrawEnv& environment);  // with its link cleared

u32 GpuShim_AddPrim(u32* entry, u32* packet);  // in front of the entry's list

// clip: null for the view's own place in the frame buffer.
void Gpu_AddDrawEnvPacket(u32* entry, const CameraView& view, DisplayBuffer& buffer, const VramRect* clip, bool clearBackground);
void Gpu_AddDrawEnvPackets(GameState& game);     // of all views
void Gpu_AddDrawEnvPacketMain(GameState& game);  // of the whole screen, for the HUD
