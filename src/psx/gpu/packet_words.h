// The words of the packet that is being decoded, and the decoders of the single commands.
#pragma once
#include "core/types.h"

struct PacketWords {
    const u32* tag;  // or the word before a primitive without one
    const u32* end;  // of what may be read
    bool has(u32 words) const { return words < std::size_t(end - tag); }
};

// Each returns the number of words that it used, 0 for what it refuses.
int ParsePrimitive(const PacketWords& packet);
int ParseTaglessPrimitive(const PacketWords& packet);  // of the word behind packet.tag; at least 1

int Packet_Polygon(const PacketWords& packet);
int Packet_Line(const PacketWords& packet);
int Packet_Rectangle(const PacketWords& packet);
int Packet_Environment(const PacketWords& packet);
void Packet_EnvironmentWord(u32 word);  // outside a packet of its own
