/*
 * Decodes one coded movie picture into 16-bit pixels. Behind the header come macroblocks of 16 by
 * 16 pixels, column by column, each made of six blocks of 8 by 8 values. `readCoefficients` reads
 * a block from the bits, `transform` turns it into brightness or colour values, and
 * `drawMacroblock` joins the six into pixels. Nothing marks where a block begins, so blocks must
 * be read strictly in order, and one bad code ends the decoding.
 */
#include "psx/disc/video_frame.h"

#include "psx/disc/video_codes.h"

#include <algorithm>
#include <cstring>

namespace {
struct FrameHeader {
    u16 codeWords, magic, scale, version;
};
constexpr u16 Magic = 0x3800, ScaleLimit = 64;

class BitReader {  // reads the highest bit of each 16-bit word first
public:
    explicit BitReader(Bytes data) : m_data(data) {}
    u32 peek(int count) {
        while (m_held < count) {
            u16 word = 0;
            if (m_at + 2 <= m_data.size()) std::memcpy(&word, m_data.data() + m_at, 2);
            // Moves on even past the end, where zeros are delivered, so that `ranOut` can notice
            // it later.
            m_at += 2;
            m_bits = m_bits << 16 | word;
            m_held += 16;
        }
        return u32(m_bits >> (m_held - count)) & ((1u << count) - 1);
    }
    void skip(int count) { m_held -= count; }
    u32 read(int count) {
        const u32 value = peek(count);
        skip(count);
        return value;
    }
    // The left shift brings the number's sign bit to the top, and the right shift copies it down:
    // ten 1 bits give -1.
    i32 readSigned(int count) { return i32(read(count) << (32 - count)) >> (32 - count); }
    // Whole bytes that are held but unused don't count as read. With 8 bytes of data, 10 fetched
    // and 16 bits held, nothing is overrun yet; after one more bit, 10 > 8 + 1.
    bool ranOut() const { return m_at > m_data.size() + std::size_t(m_held / 8); }

private:
    Bytes m_data;
    std::size_t m_at = 0;
    u64 m_bits = 0;
    int m_held = 0;
};

using Block = std::array<i32, 64>;

constexpr u8 ZigZag[64] = {0,  1,  8,  16, 9,  2,  3,  10, 17, 24, 32, 25, 18, 11, 4,  5,  12, 19, 26, 33, 40, 48, 41, 34, 27, 20, 13, 6,  7,  14, 21, 28,
                           35, 42, 49, 56, 57, 50, 43, 36, 29, 22, 15, 23, 30, 37, 44, 51, 58, 59, 52, 45, 38, 31, 39, 46, 53, 60, 61, 54, 47, 55, 62, 63};
constexpr u8 Weights[64] = {2,  16, 19, 22, 26, 27, 29, 34, 16, 16, 22, 24, 27, 29, 34, 37, 19, 22, 26, 27, 29, 34, 34, 38, 22, 22, 26, 27, 29, 34, 37, 40,
                            22, 26, 27, 29, 32, 35, 40, 48, 26, 27, 29, 32, 35, 40, 48, 58, 26, 27, 29, 34, 38, 46, 56, 69, 27, 29, 35, 38, 46, 56, 69, 83};

bool readCoefficients(BitReader& bits, i32 scale, Block& block) {
    block.fill(0);
    block[0] = bits.readSigned(10) * Weights[0];
    for (u32 at = 0;;) {
        const u32 ahead = bits.peek(16);
        const u32 zeros = u32(std::countl_zero(u16(ahead)));
        // Zeros from past the end of the data are caught here too, as 16 of them match no row.
        if (zeros >= video_codes::Codes.size()) return false;
        // Drops the zeros and the first 1, then takes five bits. For the code 00101 these are 01
        // and three bits of what follows; the table has the same entry for all eight cases, and
        // `length` tells how much to skip.
        const VideoCode code = video_codes::Codes[zeros][(ahead << (zeros + 1) & 0xFFFF) >> 11];
        bits.skip(code.length);
        if (code.run == video_codes::EndOfBlock) return !bits.ranOut();
        i32 level = code.level;
        if (code.run == video_codes::Escape) {
            at += bits.read(6) + 1;
            level = bits.readSigned(10);
        } else {
            // The 1 steps past the coefficient before, so a run of 0 after `block[0]` lands at 1.
            at += code.run + 1u;
            if (bits.read(1)) level = -level;
        }
        if (at >= block.size()) return false;
        // `Weights` is in block order, hence the index through `ZigZag`. Level 3 with weight 16
        // and scale 2 gives (96 + 4) >> 3 = 12.
        block[ZigZag[at]] = std::clamp((level * Weights[ZigZag[at]] * scale + 4) >> 3, -2048, 2047);
    }
}

// The basis has 12 fraction bits; the 13th halves the sum, as the transform demands in each
// direction. `KeptBits` are fraction bits carried from the first pass into the second.
constexpr int BasisBits = 13, KeptBits = 2;
constexpr std::array<std::array<i32, 8>, 8> makeBasis() {                          // indices of the result: [coefficient][pixel]
    constexpr i32 Cosine[9] = {4096, 4017, 3784, 3406, 2896, 2276, 1567, 799, 0};  // cosines of 0 to 90 degrees; 4096 = 1
    std::array<std::array<i32, 8>, 8> basis{};
    for (int k = 0; k < 8; ++k)
        for (int n = 0; n < 8; ++n) {
            // Angles count in sixteenths of a half turn and are folded into 0 to 16, since the
            // cosine is symmetric. For k = 1 and n = 7, `half` is 15 and the result is
            // -`Cosine[1]`.
            const int turn = (2 * n + 1) * k % 32, half = turn > 16 ? 32 - turn : turn;
            basis[std::size_t(k)][std::size_t(n)] = !k ? Cosine[4] : half > 8 ? -Cosine[16 - half] : Cosine[half];
        }
    return basis;
}
constexpr auto Basis = makeBasis();

void transform(Block& block) {
    Block columns{};
    for (std::size_t k = 0; k < 8; ++k)
        for (std::size_t x = 0; x < 8; ++x)
            if (const i32 value = block[k * 8 + x])
                for (std::size_t y = 0; y < 8; ++y) columns[y * 8 + x] += value * Basis[k][y];
    for (std::size_t y = 0; y < 8; ++y) {
        i32 row[8] = {};
        for (std::size_t k = 0; k < 8; ++k) {
            // The shift keeps the second pass within 32 bits: values reach at most 2^15, and eight
            // products with 4096 add up to 2^30. A block with only 80 in its first place becomes
            // 113 here and 10 in each pixel.
            const i32 value = columns[y * 8 + k] >> (BasisBits - KeptBits);
            for (std::size_t x = 0; x < 8; ++x) row[x] += value * Basis[k][x];
        }
        for (std::size_t x = 0; x < 8; ++x) block[y * 8 + x] = (row[x] + (1 << (BasisBits + KeptBits - 1))) >> (BasisBits + KeptBits);
    }
}

u16 colour(i32 luma, i32 red, i32 blue) {
    // `offset`: added to the brightness, in 1024ths
    const auto channel = [&](i32 offset) { return u16(std::clamp(luma + 128 + ((offset + 512) >> 10), 0, 255) >> 3); };
    return u16(channel(1436 * red) | channel(-352 * blue - 731 * red) << 5 | channel(1815 * blue) << 10);
}

struct Picture {
    u16* pixels;
    int width, height;
};
enum BlockOrder { Red, Blue, Luma };  // order of a macroblock's six blocks; `Luma` is the first of four, one for each quarter

void drawMacroblock(const std::array<Block, 6>& blocks, const Picture& picture, int left, int top) {
    for (int y = 0; y < std::min(16, picture.height - top); ++y)
        for (int x = 0; x < std::min(16, picture.width - left); ++x) {
            // Four neighbouring pixels share one red and one blue value. The pixel x = 9, y = 3
            // takes entry 12 of those blocks and entry 25 of block 3, the upper right quarter.
            const std::size_t shared = std::size_t(y / 2 * 8 + x / 2), luma = Luma + std::size_t(y / 8 * 2 + x / 8);
            picture.pixels[(top + y) * picture.width + left + x] =
                colour(blocks[luma][std::size_t(y % 8 * 8 + x % 8)], blocks[Red][shared], blocks[Blue][shared]);
        }
}
}  // namespace

bool VideoFrame_Decode(Bytes frame, int width, int height, u16* pixels) {
    FrameHeader header;
    if (frame.size() < sizeof header || width <= 0 || height <= 0) return false;
    std::memcpy(&header, frame.data(), sizeof header);
    if (header.magic != Magic || header.scale >= ScaleLimit || header.version < 1 || header.version > 2) return false;
    BitReader bits(frame.subspan(sizeof header));
    std::array<Block, 6> blocks;
    for (int left = 0; left < width; left += 16)
        for (int top = 0; top < height; top += 16) {
            for (Block& block : blocks) {
                // Macroblocks drawn before the failure stay in `pixels`, which must have room for
                // `width` * `height` entries.
                if (!readCoefficients(bits, header.scale, block)) return false;
                transform(block);
            }
            drawMacroblock(blocks, {pixels, width, height}, left, top);
        }
    return true;
}
