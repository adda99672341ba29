// The check sum at the end of every saved file: CRC-16 of the memory cards.
#pragma once
#include "core/types.h"
#include <span>

u32 SaveCrc_Step(u32 crc, u8 byte);
void SaveCrc_Seal(std::span<u8> data);  // its last two bytes become the sum of all others
// Looks at 512 bytes a call, at all when the card asks for it: 7 there is more, 0 valid, 1 damaged.
i32 SaveCrc_CheckStep(std::span<const u8> data);
