// Draws the game's packets, clears video memory at the start, and shows a still picture.
#pragma once
#include "core/types.h"

void DrawOTag(const u32* packet);  // `packet`: the table's last entry, which is drawn first
void Gpu_DrawPrim(const u32* packet);
void Gpu_ParsePacketChain(const u32* packet, int single);
int Gpu_DrawSync();  // draws all packets that are decoded but not drawn yet; always returns 0

void Gpu_ResetVram();  // for the program's start: black picture, and all of video memory is the draw area
void Gpu_EndFrame();   // copies the still picture at (512, 268) in video memory to both frame buffers and shows it
