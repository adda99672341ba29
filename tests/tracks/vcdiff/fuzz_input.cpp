/*
 * Turns an arbitrary byte string into a VCDIFF patch, decodes it against a fixed sample disc with
 * two different slicings of the input, and aborts the process if the two runs compare unequal. The
 * lowest bits of the first byte choose whether the rest is the patch itself or the fields of
 * windows, which are then put into valid framing. The higher bits set the slice size and decide
 * whether the patch also goes through the disc patch interface. The function that makes starting
 * inputs writes the same layout, so a change to the reading order has to be made on both sides.
 */
#include "tests/tracks/vcdiff/fuzz_input.h"
#include "tests/tracks/vcdiff/decode_run.h"
#include "tests/tracks/vcdiff/sample_files.h"
#include "tracks/vcdiff/disc_patch.h"
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

enum : u8 { Framed = 1, Huffman = 2 };

// Built once, from a generator with a fixed seed, so the patches of FuzzInput_Good are encoded
// against the same bytes that FuzzInput_Run decodes them with.
const ByteString& disc() {
    static const ByteString file = [] {
        std::mt19937 random(3);
        return SampleFile_Source(3000, random);
    }();
    return file;
}

// Reading past the end isn't an error: byte() gives 0 and bytes() returns what is left, so a
// truncated input still yields a window.
class Reader {
public:
    explicit Reader(const ByteString& input) : m_input(input) {}
    bool atEnd() const { return m_at == m_input.size(); }
    u8 byte() { return atEnd() ? 0 : m_input[m_at++]; }
    u32 word() { return byte() * 256u + byte(); }
    ByteString bytes(std::size_t count) {
        const auto first = m_input.begin() + static_cast<std::ptrdiff_t>(m_at);
        const std::size_t size = std::min(count, m_input.size() - m_at);
        m_at += size;
        return ByteString(first, first + static_cast<std::ptrdiff_t>(size));
    }

private:
    const ByteString& m_input;
    std::size_t m_at = 0;
};

ByteString frame(Reader& reader, bool huffman) {
    ByteString patch = {0xD6, 0xC3, 0xC4, 0, huffman};
    if (huffman) patch.push_back(1);
    while (!reader.atEnd()) {
        RawWindow window;
        // Only the source bit is kept, so a framed window never copies from the target or
        // announces a checksum. This read takes at least one byte in each round, which ends the
        // loop.
        window.indicator = reader.byte() & 1;
        window.deltaIndicator = huffman ? reader.byte() & 7 : 0;
        window.copyLength = reader.word();
        window.copyOffset = reader.word() % 4096;
        window.targetLength = reader.word();
        for (ByteString* section : {&window.data, &window.instructions, &window.addresses}) *section = reader.bytes(reader.word());
        PatchEncoder_PutWindow(patch, window);
    }
    return patch;
}

struct Applied {
    const ByteString& patch;
    std::size_t at = 0;
    u64 written = 0;
};

void apply(const ByteString& patch) {
    Applied state{patch};
    DiscPatchRequest request;
    request.user = &state;
    request.discSize = disc().size();
    request.readPatch = [](void* user, u8* buffer, i32 capacity) {
        Applied& s = *static_cast<Applied*>(user);
        const std::size_t count = std::min(static_cast<std::size_t>(capacity), s.patch.size() - s.at);
        std::copy_n(s.patch.begin() + static_cast<std::ptrdiff_t>(s.at), count, buffer);
        s.at += count;
        return static_cast<i32>(count);
    };
    request.readDisc = [](void*, u64 offset, u8* buffer, i32 length) {
        // There is no range check here: offset and length have to lie within the discSize given
        // above.
        std::memcpy(buffer, &disc()[offset], static_cast<std::size_t>(length));
        return length;
    };
    // Gives 1 while fewer than 1,048,576 bytes have been written in total, and 0 from then on.
    request.writeTarget = [](void* user, const u8*, u32 length) { return static_cast<i32>((static_cast<Applied*>(user)->written += length) < (1 << 20)); };
    char message[64];
    // The result is dropped, because a refused patch is as acceptable here as an applied one.
    DiscPatch_Apply(&request, message, sizeof message);
}

void append(ByteString& out, u32 word) {
    out.push_back(static_cast<u8>(word >> 8));
    out.push_back(static_cast<u8>(word));
}

}  // namespace

void FuzzInput_Run(const ByteString& input) {
    Reader reader(input);
    const u8 mode = reader.byte();
    const ByteString patch = mode & Framed ? frame(reader, mode & Huffman) : reader.bytes(input.size());
    DecodeFeed feed;
    feed.blockSize = 512;
    feed.maxTarget = feed.maxMemory = 1 << 20;
    const DecodeRun whole = DecodeRun_Of(patch, disc(), feed);
    feed.minSlice = 1;
    // The upper six bits of the mode allow slices of up to 1 to 64 bytes; mode 7 gives 1 + 7 / 4 =
    // 2.
    feed.maxSlice = 1 + mode / 4;
    const DecodeRun sliced = DecodeRun_Of(patch, disc(), feed);
    if (whole != sliced) {
        std::fprintf(stderr, "whole: %d %s, sliced: %d %s\n", whole.status, whole.message.c_str(), sliced.status, sliced.message.c_str());
        std::abort();
    }
    if (mode < 32) apply(patch);
}

ByteString FuzzInput_Good(std::mt19937& random) {
    ByteString target = SampleFile_Edited(disc(), random);
    target.resize(std::min<std::size_t>(target.size(), 20 + random() % 600));
    PatchOptions options;
    options.windowSize = 20 + random() % 400;
    options.checksums = false;
    options.huffman = random() % 2 == 0;
    std::bitset<256> opcodes;
    const ByteString patch = PatchEncoder_Make(disc(), target, options, random, opcodes);
    // A multiple of 4 leaves both flag bits clear, so a patch that follows is read as it stands.
    ByteString input = {static_cast<u8>(random() % 64 * 4)};
    if (random() % 2 == 0) {
        input.insert(input.end(), patch.begin(), patch.end());
        return input;
    }
    // Otherwise the input contains a single window with all kinds of instructions: add 3 and copy 4, a run, and a copy with an explicit size.
    input[0] |= Framed;
    // Without the Huffman bit there is no byte for the delta indicator, so the lengths follow
    // directly. Of the four data bytes, the add takes three and the run one.
    input.push_back(1);
    for (const u32 word : {3000u, 0u, 3u + 4 + 9 + 40}) append(input, word);
    for (const ByteString& section : {ByteString{1, 2, 3, 4}, ByteString{169, 0, 9, 19, 40}, ByteString{5, 100}}) {
        append(input, static_cast<u32>(section.size()));
        input.insert(input.end(), section.begin(), section.end());
    }
    return input;
}
