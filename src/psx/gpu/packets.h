// Decodes the game's drawing packets: follows their links through an ordering table, and turns polygons, lines and rectangles into vertices for the renderer. A
// packet begins with a tag, whose bits 0-23 are the token of the next packet (link_bridge.h) and bits 24-31 the number of words behind the tag. These words
// hold one or more commands of the console's GPU.
#pragma once
#include "core/types.h"

// single: 0 decodes the whole list that begins with `packet`; 1 decodes only this packet, and later lists of the frame don't draw over it.
void ParsePrimitivesLinkedList(const u32* packet, int single);

// Answered in game/engine/view/swapchain.cpp
void Gpu_RegionName(char (&buffer)[64], const void* host);  // for messages: the game's buffer in which `host` lies, and the offset, as "db0.prim+0x40"
