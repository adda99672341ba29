// Nobody tells where a disc has some things, or how it names them. A variant has them elsewhere, by its seed.
#pragma once
#include "payload.h"

namespace VariantPart {  // lowest bits of the seed
inline constexpr u32 Headers = 1, Languages = 2, Names = 4, Lengths = 8, Sounds = 16, Models = 32, Groups = 64, Letters = 128, Sizes = 256, Missing = 512;
inline constexpr u32 SkyWays = 1024, EmptySkies = 2048, GroupsFirst = 4096, Films = 8192, Zones = 16384, Spares = 32768, SkyForms = 65536, Order = 131072;
inline constexpr int Bits = 20;  // what lies above them chooses between the ways that a part can look
inline constexpr u32 Made = Models | Groups | Letters | SkyWays | EmptySkies | GroupsFirst | Spares | SkyForms;  // these are not changes of a finished archive
}  // namespace VariantPart
Blob Variant_Make(u32 seed);                    // the archive, when it has to be made anew
void Variant_Archive(Blob& archive, u32 seed);  // 0: the usual disc
void Variant_Sounds(Blob& archive, u32 seed);
