// Makes variants of the test disc from a seed. They change places, names and forms that may differ on a player's disc.
#pragma once
#include "payload.h"

namespace VariantPart {  // the lowest bits of the seed, which choose what differs
inline constexpr u32 Headers = 1, Languages = 2, Names = 4, Lengths = 8, Sounds = 16, Models = 32, Groups = 64, Letters = 128, Sizes = 256, Missing = 512;
inline constexpr u32 SkyWays = 1024, EmptySkies = 2048, GroupsFirst = 4096, Films = 8192, Zones = 16384, Spares = 32768, SkyForms = 65536, Order = 131072;
inline constexpr int Bits = 20;  // from this bit on, the seed's bits choose which of several forms a part has
inline constexpr u32 Made = Models | Groups | Letters | SkyWays | EmptySkies | GroupsFirst | Spares | SkyForms;  // parts that need a new archive
}  // namespace VariantPart
Blob Variant_Make(u32 seed);                    // creates the archive for a seed with any part of `Made`
void Variant_Archive(Blob& archive, u32 seed);  // changes a finished archive; seed 0: not at all
void Variant_Sounds(Blob& archive, u32 seed);
