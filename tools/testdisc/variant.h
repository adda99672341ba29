// Makes variants of the test disc, which differ in things that may also differ on a player's disc.
#pragma once
#include "payload.h"

namespace VariantPart {  // the lowest bits of a seed; a set bit is one difference from the usual test disc
inline constexpr u32 Headers = 1, Languages = 2, Names = 4, Lengths = 8, Sounds = 16, Models = 32, Groups = 64, Letters = 128, Sizes = 256, Missing = 512;
inline constexpr u32 SkyWays = 1024, EmptySkies = 2048, GroupsFirst = 4096, Films = 8192, Zones = 16384, Spares = 32768, SkyForms = 65536, Order = 131072;
inline constexpr u32 Scenes = 1 << 18, Figures = 1 << 19, Maps = 1 << 20, Numbers = 1 << 21;
inline constexpr int Bits = 22;  // from this bit on, the seed's bits choose which of several forms a part has
// differences for which `Variant_Make` must build the archive anew
inline constexpr u32 Made = Models | Groups | Letters | Numbers | SkyWays | EmptySkies | GroupsFirst | Spares | SkyForms;
}  // namespace VariantPart
Blob Variant_Make(u32 seed);                    // builds an archive for a seed with differences in `Made`; then call `Variant_Archive` to complete the archive
void Variant_Archive(Blob& archive, u32 seed);  // makes the differences that are possible in a finished archive; seed 0: none
void Variant_Sounds(Blob& archive, u32 seed);
