// The inner steps of the VCDIFF decoder: the sections of a window and the instructions in them.
#pragma once
#include "tracks/vcdiff/vcdiff_decoder.h"

// A coder that compresses sections once more.
struct VcdiffSecondaryCoder {
    u8 id;
    const char* name;
    u32 flags;
    void* (*create)(VcdiffDecoder& decoder);
    void (*destroy)(VcdiffDecoder& decoder, void* stream);
    Xd3Status (*init)(VcdiffDecoder& decoder, void* stream);
    Xd3Status (*decode)(VcdiffDecoder& decoder, void* stream, const u8*& input, const u8* inputEnd, u8*& output, u8* outputEnd);
};

// What the three sections of a window take together, as they come and once more when they are expanded. An encoder writes at most two bytes for each
// that it saves itself, and some for a window of next to nothing.
constexpr u64 Vcdiff_MostSectionBytes(u64 targetLength) { return 2 * targetLength + 65536; }

Xd3Status Vcdiff_Fail(VcdiffDecoder& decoder, Xd3Status status, const char* message);
Xd3Status Vcdiff_NeedInput(VcdiffDecoder& decoder);

// Room for at least that many bytes; what the buffer held is lost when it grows.
Xd3Status Vcdiff_Reserve(VcdiffDecoder& decoder, VcdiffBuffer& buffer, u64 size);

// Takes the next digit into a number that is read most significant digit first; false when the number leaves 64 bits.
inline bool Vcdiff_AddDigit(u64& value, u8 byte) {
    if (value >> 57) return false;
    value = value << 7 | (byte & 0x7F);
    return true;
}
Xd3Status Vcdiff_ReadInteger(VcdiffDecoder& decoder, VcdiffSection& section, u64& value);

Xd3Status Vcdiff_ReadSection(VcdiffDecoder& decoder, VcdiffSectionKind kind);
Xd3Status Vcdiff_DecodeSecondarySection(VcdiffDecoder& decoder, VcdiffSection& section);

Xd3Status Vcdiff_PrepareTarget(VcdiffDecoder& decoder);  // before the first instruction
const VcdiffCodeTable& Vcdiff_DefaultCodeTable();
Xd3Status Vcdiff_ParseHalfInstruction(VcdiffDecoder& decoder, u8 type, u8 size, VcdiffHalfInstruction& half);
Xd3Status Vcdiff_OutputHalfInstruction(VcdiffDecoder& decoder, VcdiffHalfInstruction& half);
Xd3Status Vcdiff_EmitWindow(VcdiffDecoder& decoder);  // carries out the instructions until the window is whole

u32 Vcdiff_Adler32(std::span<const u8> bytes, u32 sum = 1);
