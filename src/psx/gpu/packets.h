// Decodes the game's drawing packets. Their first word: bits 0-23 are the link to the next packet, bits 24-31 the number of words that follow.
#pragma once
#include "core/types.h"

// `single`: 0 decodes the whole list, 1 doesn't follow the link to the next packet.
void ParsePrimitivesLinkedList(const u32* packet, int single);

// Answered in game/engine/view/swapchain.cpp
void Gpu_RegionName(char (&buffer)[64], const void* host);  // for messages: the buffer in which `host` lies, and the offset, as "db0.prim+0x40"
