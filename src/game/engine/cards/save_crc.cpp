/*
 * Computes a CRC-16 one bit at a time, puts it at the end of a block with the high byte first, and
 * checks such a block by running the same step over the whole of it. Sealing and checking share
 * `checksumRegister`, so nothing may be sealed between the calls of an unfinished check.
 */
#include "game/engine/cards/save_crc.h"

#include "game/engine/cards/memory_card.h"
#include "game/engine/game_globals.h"

#include <algorithm>

namespace {
constexpr u32 Polynomial = 0x11021, AtOnce = 0x8, SliceBytes = 512;
constexpr i32 Valid = 0, Damaged = 1;
}  // namespace

// The data bit enters at the bottom, so 16 zero bits must follow the data before the register is
// the checksum.
u32 SaveCrc_Step(u32 crc, u8 byte) {
    for (int bit = 7; bit >= 0; --bit) {
        crc = crc << 1 | (byte >> bit & 1);
        if (crc & 0x10000) crc ^= Polynomial;
    }
    return crc;
}

void SaveCrc_Seal(std::span<u8> data) {
    if (data.size() < 2) return;
    u32 crc = 0;
    for (const u8 byte : data.first(data.size() - 2)) crc = SaveCrc_Step(crc, byte);
    Card_State().checksumRegister = crc;
    for (int i = 0; i < 2; ++i) crc = SaveCrc_Step(crc, 0);
    data[data.size() - 2] = u8(crc >> 8);
    data[data.size() - 1] = u8(crc);
}

i32 SaveCrc_CheckStep(std::span<const u8> data) {
    CardState& card = Card_State();
    if (!card.checksumPosition) card.checksumRegister = 0;
    const std::size_t start = std::min<std::size_t>(card.checksumPosition, data.size()), left = data.size() - start;
    // Without `AtOnce`, 5760 bytes take 12 calls: 11 of 512 bytes and one of 128.
    const std::span<const u8> slice = data.subspan(start, card.checksumFlags & AtOnce ? left : std::min<std::size_t>(left, SliceBytes));
    for (const u8 byte : slice) card.checksumRegister = SaveCrc_Step(card.checksumRegister, byte);
    card.checksumPosition += u32(slice.size());
    if (card.checksumPosition < data.size()) return CardResult::Done;
    card.checksumPosition = 0;
    // An empty block also leaves 0 in the register, hence the test of the size.
    return data.size() >= 2 && card.checksumRegister == 0 ? Valid : Damaged;
}
