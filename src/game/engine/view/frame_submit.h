// The frame that the game has built goes to the console's GPU. Each view of a split screen begins with a packet of its own place.
#pragma once
#include "core/types.h"

struct CameraView;
struct DisplayBuffer;
struct GameState;
struct VramRect;

// clip: null for the view's own place in the frame buffer.
void Gpu_AddDrawEnvPacket(u32* entry, const CameraView& view, DisplayBuffer& buffer, const VramRect* clip, bool clearBackground);
void Gpu_AddDrawEnvPackets(GameState& game);     // of all views
void Gpu_AddDrawEnvPacketMain(GameState& game);  // of the whole screen, for the HUD

void Gpu_DrawGameFrame(GameState& game);
void Gpu_WaitFrameDrawn(GameState& game);           // until its time on the screen has come
void Gpu_ClearScreen(u8 red, u8 green, u8 blue);    // both frame buffers
void Gpu_SnapshotScreenToTexture(GameState& game);  // the shown picture, in 16 shades, behind the pause menu
