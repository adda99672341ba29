// Decodes the static Huffman codes with which a patch may compress its sections.
#pragma once
#include "tracks/vcdiff/vcdiff_window.h"

extern const VcdiffSecondaryCoder DjwCoder;

void* DjwDecoder_New(VcdiffDecoder& decoder);
void DjwDecoder_Delete(VcdiffDecoder& decoder, void* stream);
Xd3Status DjwDecoder_Init(VcdiffDecoder& decoder, void* stream);

// Expands a section until `output` reaches `outputEnd`. After a failure, `input` and `output` may have moved, too.
Xd3Status DjwDecoder_Decode(VcdiffDecoder& decoder, void* stream, const u8*& input, const u8* inputEnd, u8*& output, u8* outputEnd);
