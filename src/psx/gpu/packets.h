// The console GPU's packets: walks an ordering table and turns its primitives into the vertices and splits of the batch.
//   tag    bits 0-23 token of the next packet, 24-31 number of words that follow
//   words  a primitive, then further primitives or settings without a tag of their own
#pragma once
#include "core/types.h"

// single: 0 draws the whole list, otherwise only this packet, with `single` as PacketState::stencil.
void ParsePrimitivesLinkedList(const u32* packet, int single);

// Answered in game/engine/view/swapchain.cpp
void Gpu_RegionName(char (&buffer)[64], const void* host);  // for messages: the game's buffer in which `host` lies, and the offset, as "db0.prim+0x40"
