// Functions that decode the commands of drawing packets.
#pragma once
#include "core/types.h"

struct PacketWords {
    const u32* tag;  // the word before the command
    const u32* end;  // end of the readable memory, usually far behind the packet's end
    bool has(u32 words) const { return words < std::size_t(end - tag); }
};

// Results: number of words that were decoded or skipped; 0: nothing could be decoded.
int ParsePrimitive(const PacketWords& packet);
// For a packet's later commands. Returns at least 1, so that the walk through a damaged packet ends.
int ParseTaglessPrimitive(const PacketWords& packet);

int Packet_Polygon(const PacketWords& packet);
int Packet_Line(const PacketWords& packet);
int Packet_Rectangle(const PacketWords& packet);
int Packet_Environment(const PacketWords& packet);
void Packet_EnvironmentWord(u32 word);  // leaves `drawToDisplay` as it is
