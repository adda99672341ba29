// The words of the packet that is being decoded, and the decoders of the single commands.
#pragma once
#include "core/types.h"

struct PacketWords {
    const u32* tag;  // the packet's tag, or for a primitive without a tag the word before the primitive
    const u32* end;  // end of the words that may be read
    bool has(u32 words) const { return words < std::size_t(end - tag); }
};

// The result is the number of words used, 0 for a refused packet.
int ParsePrimitive(const PacketWords& packet);
int ParseTaglessPrimitive(const PacketWords& packet);  // parses the primitive behind packet.tag; returns at least 1

int Packet_Polygon(const PacketWords& packet);
int Packet_Line(const PacketWords& packet);
int Packet_Rectangle(const PacketWords& packet);
int Packet_Environment(const PacketWords& packet);
void Packet_EnvironmentWord(u32 word);  // applies a single command E1 to E6; E1 leaves `drawToDisplay` as it is
