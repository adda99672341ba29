// Sets the drawing areas of a frame, sends finished frames to the console's GPU, and copies or clears the picture on the screen.
#pragma once
#include "core/types.h"

struct CameraView;
struct DisplayBuffer;
struct GameState;
struct VramRect;

// clip: the drawing area; null: the view's own area in the frame buffer
void Gpu_AddDrawEnvPacket(u32* entry, const CameraView& view, DisplayBuffer& buffer, const VramRect* clip, bool clearBackground);
void Gpu_AddDrawEnvPackets(GameState& game);     // a packet for the view of each player
void Gpu_AddDrawEnvPacketMain(GameState& game);  // a packet for the whole screen, on which the race display is drawn

void Gpu_DrawGameFrame(GameState& game);
void Gpu_WaitFrameDrawn(i32 blanks);              // waits until the frame is due, after this number of vertical blanks, which gives the game its speed
void Gpu_ClearScreen(u8 red, u8 green, u8 blue);  // unused at present
// makes the shown picture the background of the pause; GameGlobals::pauseBlocks keeps the textures that this picture replaces
void Gpu_SnapshotScreenToTexture();
void PausePicture_SetUp();  // call when a level begins to load: the replaced textures are kept in the level memory, so that saved states contain them
