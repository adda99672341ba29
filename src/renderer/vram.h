// The console's video memory: a mirror for the program and a texture for the renderer.
#pragma once
#include "renderer/draw_split.h"

constexpr int kVramWidth = 1024, kVramHeight = 512, kVramBytes = kVramWidth * kVramHeight * 2;

extern u16 g_vramMirror[kVramHeight][kVramWidth];  // call `Vram_InvalidateRect` before reading; bits 0-4 red, 5-9 green, 10-14 blue, 15 the mask bit

void Vram_Create();  // creates the texture and makes the mirror black
void Vram_Destroy();
u32 Renderer_VramTexture();
void VramTexture_BindTarget(const VramRect& rect);              // the next drawings go into this part of the texture; call `Vram_MarkGpuWritten` afterwards
void Vram_QueueDirtyRect(int x, int y, int width, int height);  // call after changing this part of the mirror
void VramTexture_FlushUploads();
void Vram_FlushIfPending();
void Vram_InvalidateRect(int x, int y, int width, int height);  // call before reading this part of the mirror: copies drawn pixels into the mirror
void Vram_MarkGpuWritten(int x, int y, int width, int height);  // call after the renderer has drawn into this part
void Vram_DropGpuTiles();                                       // call before the whole mirror is replaced
// `source`: pixels in rows of `width`; null: copies the block at (fromX, fromY) in video memory.
void Vram_WriteRect(const u16* source, int fromX, int fromY, int width, int height, int toX, int toY);
void Vram_FillRect(const VramRect& rect, u8 red, u8 green, u8 blue);  // also fills this part of the present frame's picture
void Vram_LoadImage(const VramRect& rect, const u16* pixels);
void Vram_ReadRect(u16* out, int x, int y, int width, int height);
void Vram_LoadImageFile(const u8* file, std::size_t size);  // loads a texture file: one picture or a list of pictures, each with its place in video memory

int Vram_CopyOut(void* buffer, int size);  // copies all of video memory (kVramBytes); 0: the buffer is missing or too small
int Vram_CopyIn(const void* buffer, int size);

int Vram_DumpRaw(const char* folder, int frame);
