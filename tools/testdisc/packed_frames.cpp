#include "packed_frames.h"

#include <algorithm>

FrameForm g_frameStyle = {};

void FrameStyle_Choose(u32 number) {
    constexpr PackedWord Words[] = {{{{6, 3}, {3, 3}, {0, 3}}, {{25, 7}, {17, 8}, {9, 8}}, {1, 0, 0}},
                                    {{{29, 3}, {26, 3}, {23, 3}}, {{15, 8}, {7, 8}, {0, 7}}, {0, 0, 1}},
                                    {{{0, 3}, {11, 3}, {21, 3}}, {{3, 8}, {14, 7}, {24, 8}}, {0, 0, 0}}};
    g_frameStyle = {number % 2 != 0, true, Words[number / 2 % std::size(Words)]};
}

namespace {
class BitWriter {  // appends values of any width to 32-bit words, beginning with the highest bit of each word
public:
    void add(i32 value, u32 width) {
        for (u32 bit = width; bit--;) {
            if (m_used % 32 == 0) words.push_back(0);
            words.back() |= u32(value >> bit & 1) << (31 - m_used++ % 32);
        }
    }
    std::vector<u32> words;

private:
    u32 m_used = 0;
};

// How one coordinate of a vertex is packed: number of bits less one, and a base, which the game adds to each stored difference.
struct Coding {
    i32 widthLess1, base;
};

// `lowest`, `highest`: differences from the previous vertex in any frame; `baseBits`, `baseShift`: which bases can be stored.
Coding codingOf(i32 lowest, i32 highest, u32 baseBits, u32 baseShift) {
    const i32 limit = 1 << (baseBits - 1);
    for (i32 width = 1; width < 8; ++width) {
        const i32 half = 1 << (width - 1);
        for (i32 base = highest - half + 1; base <= lowest + half; ++base)
            if (base % (1 << baseShift) == 0 && base >> baseShift >= -limit && base >> baseShift < limit) return {width - 1, base};
    }
    return {7, 0};  // eight bits: the coordinate itself is stored
}

u32 placed(i32 value, PackedWord::Field field) { return (u32(value) & ((1u << field.bits) - 1)) << field.shift; }
}  // namespace

PackedFrames Frames_Pack(const std::vector<Blob>& frames, std::size_t vertices) {
    const PackedWord& form = g_frameStyle.packed;
    const auto at = [&](std::size_t frame, std::size_t vertex, std::size_t k) { return i32(frames[frame][sizeof(ModelFrame) + 3 * vertex + k]); };
    const auto step = [&](std::size_t frame, std::size_t vertex, std::size_t k) { return at(frame, vertex, k) - (vertex ? at(frame, vertex - 1, k) : 0); };
    PackedFrames out;
    std::vector<BitWriter> bits(frames.size());
    for (std::size_t vertex = 0; vertex < vertices; ++vertex) {
        u32 word = 0;
        for (std::size_t k = 0; k < 3; ++k) {
            i32 lowest = 255, highest = -255;
            for (std::size_t f = 0; f < frames.size(); ++f) {
                lowest = std::min(lowest, step(f, vertex, k));
                highest = std::max(highest, step(f, vertex, k));
            }
            const Coding coding = codingOf(lowest, highest, form.base[k].bits, form.baseShift[k]);
            const bool isAbsolute = coding.widthLess1 == 7;
            word |= placed(coding.widthLess1, form.width[k]) | placed(coding.base >> form.baseShift[k], form.base[k]);
            for (std::size_t f = 0; f < frames.size(); ++f)
                bits[f].add(isAbsolute ? at(f, vertex, k) : step(f, vertex, k) - coding.base, u32(coding.widthLess1) + 1);
        }
        out.words.push_back(word);
    }
    for (std::size_t f = 0; f < frames.size(); ++f) {
        Blob& frame = out.frames.emplace_back(frames[f].begin(), frames[f].begin() + sizeof(ModelFrame));
        for (const u32 word : bits[f].words) Blob_Add(frame, word);
    }
    return out;
}
