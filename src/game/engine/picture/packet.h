// Writes drawing packets at the arena's cursor: a tag (length, link to the next packet) and the packet's words. The caller has to check the space first.
#pragma once
#include "game/engine/view/display_buffer.h"
#include "psx/gpu/link_bridge.h"

inline bool Packet_HasSpace(const PrimArena& arena, int words) { return arena.end - arena.cursor > words + 1; }

// The packet's words already stand behind the cursor.
inline void Packet_Link(PrimArena& arena, u32* entry, int words) {
    u32* const packet = arena.cursor;
    packet[0] = (*entry & OtEnd) | u32(words) << 24;
    *entry = PsxBridge_TokenForHostPointer(packet);
    arena.cursor = packet + 1 + words;
}

template <class... Words> void Packet_Add(PrimArena& arena, u32* entry, Words... words) {
    u32* at = arena.cursor;
    ((*++at = words), ...);
    Packet_Link(arena, entry, int(sizeof...(Words)));
}

namespace DrawMode {  // words that set the blend mode for translucent shapes without a texture
inline constexpr u32 Add = 0xE1000A20, Subtract = 0xE1000A40;
}
