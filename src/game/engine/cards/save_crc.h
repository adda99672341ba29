// The CRC-16 checksum at the end of files on the memory card.
#pragma once
#include "core/types.h"
#include <span>

u32 SaveCrc_Step(u32 crc, u8 byte);
void SaveCrc_Seal(std::span<u8> data);  // overwrites the last two bytes with the checksum
// Checks the next part of the data. 7: call again with the same data; 0: the checksum is right; 1: the data are damaged.
i32 SaveCrc_CheckStep(std::span<const u8> data);
