/*
 * Compresses a picture in squares of 16 by 16 pixels, taken column by column, and cuts the result
 * into sectors. Each square becomes six blocks of 8 by 8 values: two of colour at half resolution,
 * then four of brightness. A block is turned into frequencies, divided by weights and written as
 * runs of zeros and levels through one BitWriter, whose bits continue across blocks.
 * Encoder_Sectors expects the finished frame, header included.
 */
#include "movie_encoder.h"
#include "psx/disc/video_codes.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

namespace {
// Collects bits from the highest down into 16-bit words, which are stored low byte first. Old bits
// need no clearing, since 16 shifts push them out. An unfilled word reaches the bytes only through
// `finish`, which pads it with zeros.
class BitWriter {
public:
    void put(u32 value, int count) {
        for (int i = count - 1; i >= 0; --i) {
            m_word = u16(m_word << 1 | (value >> i & 1));
            if (++m_count % 16 == 0) flush();
        }
    }
    std::vector<u8> finish() {
        while (m_count % 16) put(0, 1);
        return m_bytes;
    }

private:
    void flush() { m_bytes.push_back(u8(m_word)), m_bytes.push_back(u8(m_word >> 8)); }
    std::vector<u8> m_bytes;
    u16 m_word = 0;
    int m_count = 0;
};

// Divisors by [frequency down][frequency across]. They grow towards high frequencies, so fine
// detail is dropped first. The first entry isn't used, because putBlock writes that value
// separately.
constexpr int Weights[8][8] = {{2, 16, 19, 22, 26, 27, 29, 34},  {16, 16, 22, 24, 27, 29, 34, 37}, {19, 22, 26, 27, 29, 34, 34, 38},
                               {22, 22, 26, 27, 29, 34, 37, 40}, {22, 26, 27, 29, 32, 35, 40, 48}, {26, 27, 29, 32, 35, 40, 48, 58},
                               {26, 27, 29, 34, 38, 46, 56, 69}, {27, 29, 35, 38, 46, 56, 69, 83}};

struct Waves {
    double at[8][8];  // values of the cosine waves: [frequency][position]
    // The factors keep the transform's scale even: a flat block of 100 gives 800 at frequency 0
    // and nothing elsewhere.
    Waves() {
        for (int u = 0; u < 8; ++u)
            for (int x = 0; x < 8; ++x) at[u][x] = std::cos((2 * x + 1) * u * std::numbers::pi / 16) / (u ? 2 : 2 * std::numbers::sqrt2);
    }
};

// `out`: [frequency down][frequency across]
void transform(const double (&block)[8][8], double (&out)[8][8]) {
    static const Waves waves;
    double rows[8][8] = {};
    for (int y = 0; y < 8; ++y)
        for (int u = 0; u < 8; ++u)
            for (int x = 0; x < 8; ++x) rows[y][u] += block[y][x] * waves.at[u][x];
    for (int v = 0; v < 8; ++v)
        for (int u = 0; u < 8; ++u) {
            out[v][u] = 0;
            for (int y = 0; y < 8; ++y) out[v][u] += rows[y][u] * waves.at[v][y];
        }
}

// `run` counts the zeros before `level`. Pairs missing from the table take the long form of 22
// bits, where the level is in two's complement: -3 is written as 1021.
void putLevel(BitWriter& out, int run, int level) {
    for (const video_codes::Group& group : video_codes::Groups)
        for (int i = 0; i < group.count; ++i)
            if (group.pairs[i].run == run && group.pairs[i].level == std::abs(level)) {
                out.put(u32(group.first + i), group.length);
                return out.put(level < 0, 1);
            }
    out.put(1, 6);
    out.put(u32(run), 6);
    out.put(u32(level) & 1023, 10);
}

void putBlock(BitWriter& out, const double (&block)[8][8], int scale) {
    double coefficients[8][8];
    transform(block, coefficients);
    // Halving makes the flat part fit 10 signed bits: brightness from -128 to 127 gives -512 to
    // 508.
    out.put(u32(std::lround(coefficients[0][0] / 2)) & 1023, 10);
    int run = 0;
    for (int sum = 1; sum < 15; ++sum)  // the format wants the values along the diagonals, alternately downwards and upwards
        for (int i = std::max(0, sum - 7); i <= std::min(sum, 7); ++i) {
            // Sum 1 goes from across 1 to down 1; sum 2 starts at down 2 and climbs back.
            const int u = sum % 2 ? sum - i : i, v = sum - u;
            // A coefficient of 400 with weight 16 and scale 2 becomes 100. The limits keep the
            // level within its 10 bits.
            const int level = int(std::clamp(std::lround(coefficients[v][u] * 8 / (Weights[v][u] * scale)), -511l, 511l));
            if (!level) {
                ++run;
                continue;
            }
            putLevel(out, run, level);
            run = 0;
        }
    // Ends the block; zeros after the last level are left out.
    out.put(2, 2);
}
}  // namespace

std::vector<u8> Encoder_Frame(int width, int height, int scale, const MoviePicture& picture) {
    BitWriter out;
    // Repeats the last column and row where the size isn't a multiple of 16.
    const auto at = [&](int x, int y) { return picture(std::min(x, width - 1), std::min(y, height - 1)); };
    const auto luma = [](MovieColour c) { return 0.299 * c.red + 0.587 * c.green + 0.114 * c.blue; };
    for (int left = 0; left < width; left += 16)
        for (int top = 0; top < height; top += 16)
            for (int block = 0; block < 6; ++block) {
                double values[8][8];
                for (int y = 0; y < 8; ++y)
                    for (int x = 0; x < 8; ++x) {
                        const bool shared = block < 2;
                        const int part = block - 2;
                        const MovieColour c = shared ? at(left + 2 * x, top + 2 * y) : at(left + part % 2 * 8 + x, top + part / 2 * 8 + y);
                        values[y][x] = !shared ? luma(c) - 128 : block ? (c.blue - luma(c)) / 1.772 : (c.red - luma(c)) / 1.402;
                    }
                putBlock(out, values, scale);
            }
    std::vector<u8> frame = out.finish();
    // The size is taken before the header's 8 bytes go in front.
    const u16 header[] = {u16(frame.size() / 32), 0x3800, u16(scale), 2};
    frame.insert(frame.begin(), reinterpret_cast<const u8*>(header), reinterpret_cast<const u8*>(header + 4));
    return frame;
}

std::vector<std::vector<u8>> Encoder_Sectors(const std::vector<u8>& frame, u32 number, int width, int height) {
    std::vector<std::vector<u8>> sectors;
    // Rounds up, as a sector holds 2016 bytes after its 32-byte header: 5000 bytes need 3 sectors,
    // and the last one is filled up with zeros.
    const u32 count = u32((frame.size() + 2015) / 2016);
    for (u32 i = 0; i < count; ++i) {
        const u32 header[8] = {0x80010160, i | count << 16, number, u32(frame.size()), u32(width | height << 16)};
        std::vector<u8> sector(2048);
        std::memcpy(sector.data(), header, sizeof header);
        std::copy(frame.begin() + i * 2016, frame.begin() + std::min<std::ptrdiff_t>((i + 1) * 2016, std::ptrdiff_t(frame.size())), sector.begin() + 32);
        sectors.push_back(sector);
    }
    return sectors;
}
