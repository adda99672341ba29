// Nobody tells where a disc has some things, or how it names them. A variant has them elsewhere, by its seed.
#pragma once
#include "payload.h"

namespace VariantPart {  // lowest bits of the seed
inline constexpr u32 Headers = 1, Languages = 2, Names = 4, Lengths = 8, Sounds = 16, Models = 32, Groups = 64, Letters = 128, Sizes = 256, Missing = 512;
inline constexpr u32 Made = Models | Groups | Letters;  // these are not changes of a finished archive
}  // namespace VariantPart
Blob Variant_Make(u32 seed);                    // the archive, when it has to be made anew
void Variant_Archive(Blob& archive, u32 seed);  // 0: the usual disc
void Variant_Sounds(Blob& archive, u32 seed);
