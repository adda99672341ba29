// What the game calls to have its packets drawn.
#pragma once
#include "core/types.h"

void DrawOTag(const u32* packet);      // a whole ordering table, from its last entry on
void Gpu_DrawPrim(const u32* packet);  // one packet, over everything that follows in this frame
void Gpu_ParsePacketChain(const u32* packet, int single);
int Gpu_DrawSync();  // all is drawn; 0

void Gpu_ResetVram();  // all of video memory black, and the drawing state of the start
void Gpu_EndFrame();   // shows the still picture at (512, 268) in both frame buffers
