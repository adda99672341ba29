// Functions that the game calls to draw its packets.
#pragma once
#include "core/types.h"

void DrawOTag(const u32* packet);      // draws a whole ordering table, from its last entry on
void Gpu_DrawPrim(const u32* packet);  // draws one packet; later packets of the frame stay behind it
void Gpu_ParsePacketChain(const u32* packet, int single);
int Gpu_DrawSync();  // draws everything that waits; returns 0

void Gpu_ResetVram();  // clears video memory and resets the drawing state
void Gpu_EndFrame();   // copies the still picture at (512, 268) to both frame buffers and shows it
