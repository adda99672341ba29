// Decodes the static Huffman codes with which a patch may compress its sections. A section has one to eight codes; each sector of the output uses one of them.
#pragma once
#include "tracks/vcdiff/vcdiff_window.h"

extern const VcdiffSecondaryCoder DjwCoder;

void* DjwDecoder_New(VcdiffDecoder& decoder);
void DjwDecoder_Delete(VcdiffDecoder& decoder, void* stream);
Xd3Status DjwDecoder_Init(VcdiffDecoder& decoder, void* stream);

// Expands a compressed section until `output` reaches `outputEnd`. Also after a failure, `input` and `output` have moved past the used bytes.
Xd3Status DjwDecoder_Decode(VcdiffDecoder& decoder, void* stream, const u8*& input, const u8* inputEnd, u8*& output, u8* outputEnd);
