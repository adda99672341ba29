// Functions that the game calls to draw its packets, to clear video memory at the start, and to show a still picture.
#pragma once
#include "core/types.h"

void DrawOTag(const u32* packet);      // draws a whole ordering table; packet: the table's last entry, which is drawn first
void Gpu_DrawPrim(const u32* packet);  // draws one packet; later ordering tables of the frame don't cover its polygons, lines and rectangles
void Gpu_ParsePacketChain(const u32* packet, int single);
int Gpu_DrawSync();  // draws all packets that are decoded but not drawn yet; always returns 0

void Gpu_ResetVram();  // for the program's start: a black picture, and all of video memory is the draw area
void Gpu_EndFrame();   // copies the still picture at (512, 268) in video memory to both frame buffers and shows it
