// Functions that decode the commands of the console's GPU, and add what is to be drawn to the batch (DrawBatch).
#pragma once
#include "core/types.h"

struct PacketWords {
    const u32* tag;  // the word before the command: for a packet's first command the packet's tag, for others the last word of the previous command
    const u32* end;  // end of the readable memory, usually far behind the packet's own end
    bool has(u32 words) const { return words < std::size_t(end - tag); }
};

// These functions return how many words the command takes; 0: the command couldn't be decoded. Packet_Environment decodes all commands E0 to EF that follow one
// another, and returns their words together.
int ParsePrimitive(const PacketWords& packet);
// for the later commands of a packet, which have no tag; returns at least 1, so that the walk through a damaged packet ends
int ParseTaglessPrimitive(const PacketWords& packet);

int Packet_Polygon(const PacketWords& packet);
int Packet_Line(const PacketWords& packet);
int Packet_Rectangle(const PacketWords& packet);
int Packet_Environment(const PacketWords& packet);
void Packet_EnvironmentWord(u32 word);  // applies a single command E1 to E6; E1 leaves `drawToDisplay` as it is
