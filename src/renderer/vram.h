// The console's video memory, 1024 x 512 pixels of 16 bits: a mirror for the program and a texture for the renderer.
// Changes of the mirror reach the texture in batches, what the renderer drew comes back only when somebody reads it.
#pragma once
#include "renderer/draw_split.h"

constexpr int kVramWidth = 1024, kVramHeight = 512, kVramBytes = kVramWidth * kVramHeight * 2;

extern u16 g_vramMirror[kVramHeight][kVramWidth];  // red in bits 0..4, green, blue, mask bit 15

void Vram_Create();  // the texture; all of the mirror is black then
void Vram_Destroy();
u32 Renderer_VramTexture();
void VramTexture_BindTarget(const VramRect& rect);              // what is drawn next goes there
void Vram_QueueDirtyRect(int x, int y, int width, int height);  // the mirror changed there
void VramTexture_FlushUploads();
void Vram_FlushIfPending();
void Vram_InvalidateRect(int x, int y, int width, int height);  // makes the mirror current there
void Vram_MarkGpuWritten(int x, int y, int width, int height);  // the renderer drew there
void Vram_DropGpuTiles();                                       // the mirror counts, whatever was drawn; the queue is empty then
// Copies a block to (toX, toY): from `source` (rows of `width`), or from video memory itself at (fromX, fromY) when that is null.
void Vram_WriteRect(const u16* source, int fromX, int fromY, int width, int height, int toX, int toY);
void Vram_FillRect(const VramRect& rect, u8 red, u8 green, u8 blue);  // the picture being drawn too
void Vram_LoadImage(const VramRect& rect, const u16* pixels);
void Vram_ReadRect(u16* out, int x, int y, int width, int height);
void Vram_LoadImageFile(const u8* file, std::size_t size);  // one picture or a list of them

int Vram_CopyOut(void* buffer, int size);  // 0 when the buffer is missing or too small
int Vram_CopyIn(const void* buffer, int size);

int Vram_DumpRaw(const char* folder, int frame);
