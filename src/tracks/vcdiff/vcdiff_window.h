// What the source files of the VCDIFF decoder share.
#pragma once
#include "tracks/vcdiff/vcdiff_decoder.h"

// A way in which a delta can compress its sections, with the functions that expand them.
struct VcdiffSecondaryCoder {
    u8 id;
    const char* name;
    u32 flags;
    void* (*create)(VcdiffDecoder& decoder);
    void (*destroy)(VcdiffDecoder& decoder, void* stream);
    Xd3Status (*init)(VcdiffDecoder& decoder, void* stream);
    Xd3Status (*decode)(VcdiffDecoder& decoder, void* stream, const u8*& input, const u8* inputEnd, u8*& output, u8* outputEnd);
};

// Most bytes in a window's three sections together, as they are sent. Expanded sections together have the same limit.
constexpr u64 Vcdiff_MostSectionBytes(u64 targetLength) { return 2 * targetLength + 65536; }

Xd3Status Vcdiff_Fail(VcdiffDecoder& decoder, Xd3Status status, const char* message);
Xd3Status Vcdiff_NeedInput(VcdiffDecoder& decoder);

// The contents are lost if the buffer has to grow.
Xd3Status Vcdiff_Reserve(VcdiffDecoder& decoder, VcdiffBuffer& buffer, u64 size);

// False: the number exceeds 64 bits.
inline bool Vcdiff_AddDigit(u64& value, u8 byte) {
    if (value >> 57) return false;
    value = value << 7 | (byte & 0x7F);
    return true;
}
Xd3Status Vcdiff_ReadInteger(VcdiffDecoder& decoder, VcdiffSection& section, u64& value);

Xd3Status Vcdiff_ReadSection(VcdiffDecoder& decoder, VcdiffSectionKind kind);
Xd3Status Vcdiff_DecodeSecondarySection(VcdiffDecoder& decoder, VcdiffSection& section);

Xd3Status Vcdiff_PrepareTarget(VcdiffDecoder& decoder);  // call before the window's first instruction
const VcdiffCodeTable& Vcdiff_DefaultCodeTable();
Xd3Status Vcdiff_ParseHalfInstruction(VcdiffDecoder& decoder, u8 type, u8 size, VcdiffHalfInstruction& half);
Xd3Status Vcdiff_OutputHalfInstruction(VcdiffDecoder& decoder, VcdiffHalfInstruction& half);
// after XD3_GETSRCBLK, the next call continues with the loaded block
Xd3Status Vcdiff_EmitWindow(VcdiffDecoder& decoder);

u32 Vcdiff_Adler32(std::span<const u8> bytes, u32 sum = 1);
