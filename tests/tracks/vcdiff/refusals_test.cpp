/*
 * Feeds the decoder small handmade patches, each with one kind of damage, and checks the exact
 * message and status of the refusal. Helpers put the magic bytes, header and window together,
 * starting from values that would decode, so that a case changes only what it is about. Each patch
 * is decoded normally and again one byte at a time, and both runs have to agree. Further tests
 * check the statuses that a caller sees during a successful decode and the choice of a secondary
 * compressor.
 */
#include "tests/tracks/vcdiff/decode_run.h"
#include "tests/tracks/vcdiff/huffman_encoder.h"
#include <gtest/gtest.h>

enum : u8 { Plain = 0, FromSource = 1, FromTarget = 2, Checked = 4 };
// Each of these opcodes has size 0, so the size follows as an integer. Copies take 16 opcodes per
// address mode, which makes 19 + 6 * 16 = 115 the copy in mode 6.
enum : u8 { OpRun = 0, OpAdd = 1, OpCopy = 19, OpCopySame = 19 + 6 * 16 };

static const ByteString Source(1000, 's');

static ByteString patchOf(const ByteString& afterMagic) {
    ByteString patch = {0xD6, 0xC3, 0xC4, 0};
    patch.insert(patch.end(), afterMagic.begin(), afterMagic.end());
    return patch;
}

static ByteString patchWith(const RawWindow& window, const ByteString& header = {0}) {
    ByteString patch = patchOf(header);
    PatchEncoder_PutWindow(patch, window);
    return patch;
}

static ByteString number(u64 value) {
    ByteString bytes;
    PatchEncoder_PutInteger(bytes, value);
    return bytes;
}

static ByteString join(std::initializer_list<ByteString> parts) {
    ByteString all;
    for (const ByteString& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
}

// A window that can copy from the first 100 bytes of the source.
static RawWindow window(u64 targetLength, const ByteString& instructions, const ByteString& data = {}, const ByteString& addresses = {}) {
    RawWindow raw;
    raw.indicator = FromSource;
    // Addresses 0 to 99 therefore lie in the source segment, and 100 is the first byte of the
    // target window.
    raw.copyLength = 100;
    raw.targetLength = targetLength;
    raw.instructions = instructions;
    raw.data = data;
    raw.addresses = addresses;
    return raw;
}

namespace {
struct Refusal {
    const char* message;
    i32 status;
    ByteString patch;
};
}  // namespace

// A refused patch must not have produced any target bytes. In slices of one byte the input breaks
// off at each possible place, so the refusal mustn't depend on how much arrives at once.
static void check(const std::vector<Refusal>& refusals) {
    for (const Refusal& refusal : refusals) {
        const DecodeRun whole = DecodeRun_Of(refusal.patch, Source);
        EXPECT_EQ(whole.message, refusal.message);
        EXPECT_EQ(whole.status, refusal.status) << refusal.message;
        EXPECT_TRUE(whole.target.empty()) << refusal.message;
        EXPECT_TRUE(DecodeRun_Of(refusal.patch, Source, {.minSlice = 1, .maxSlice = 1}) == whole) << refusal.message;
    }
}

TEST(VcdiffRefusals, FileHeader) {
    // Each byte carries seven bits and announces another one, so eleven of them exceed 64 bits
    // before the number ends.
    const ByteString tooLong(11, 0xFF);
    // The first two cases spell out all bytes because they damage the part that patchOf writes.
    // The largest 64-bit application header size is refused as such, while a size one smaller is
    // accepted as a length and fails only when the input ends.
    check({
        {"not a VCDIFF input", XD3_INVALID_INPUT, {0xD6, 0xC3, 0xC5, 0, 0}},
        {"VCDIFF input version > 0 is not supported", XD3_INVALID_INPUT, {0xD6, 0xC3, 0xC4, 1, 0}},
        {"unrecognized header indicator bits set", XD3_INVALID_INPUT, patchOf(ByteString{8})},
        {"unavailable secondary compressor: LZMA", XD3_INTERNAL, patchOf({1, 2})},
        {"unavailable secondary compressor: FGK Adaptive Huffman", XD3_INTERNAL, patchOf({1, 16})},
        {"unknown secondary compressor ID", XD3_INVALID_INPUT, patchOf({1, 3})},
        {"invalid code table size", XD3_NO_MEMORY, patchOf({2, 2})},
        {"VCD_CODETABLE support was removed", XD3_UNIMPLEMENTED, patchOf({2, 3, 4, 3})},
        {"exceptional appheader size", XD3_INVALID_INPUT, patchOf(join({{4}, number(~u64{0})}))},
        {"eof in decode", XD3_INVALID_INPUT, patchOf(join({{4}, number(~u64{0} - 1)}))},  // the decoder must not allocate memory for this length
        {"overflow in decode_integer", XD3_INVALID_INPUT, patchOf(join({{4}, tooLong}))},
        {"eof in decode", XD3_INVALID_INPUT, patchOf({4, 5, 'a'})},
    });
}

TEST(VcdiffRefusals, WindowHeader) {
    // The window is valid until `change` alters it: it adds the single byte 'x'.
    const auto changed = [](auto change) {
        RawWindow raw = window(1, {OpAdd, 1}, {'x'});
        change(raw);
        return patchWith(raw);
    };
    // The sizes of the three sections add up to 0 in 64 bits, so the delta's length seems right: 1 + 1 + (10 + 1 + 1) + 0.
    const ByteString wrapped = join({{0, Plain}, {14}, {1}, {0}, number(~u64{0}), {1, 0}});
    // In the case of sections larger than their window, the delta's length is consistent: target
    // length 1, indicator 1, eight bytes for the number 2^50 and two for the other sizes make 12,
    // plus 2^50 bytes of data. The refusal therefore has to come from the sizes and not from a
    // wrong sum. The target copy of length 1 is out of bounds because nothing has been decoded
    // yet; with length 0 it gets as far as the unimplemented feature.
    check({
        {"unrecognized window indicator bits set", XD3_INVALID_INPUT, patchOf({0, 8})},
        {"decoder copy window overflows a file offset", XD3_INVALID_INPUT, patchOf(join({{0, FromSource}, number(~u64{0}), {2}}))},
        {"VCD_TARGET window out of bounds", XD3_INVALID_INPUT, patchOf({0, FromTarget, 1, 0})},
        {"VCD_TARGET not implemented", XD3_UNIMPLEMENTED, changed([](RawWindow& w) { w.indicator = FromTarget, w.copyLength = 0; })},
        {"VCD_TARGET not implemented", XD3_UNIMPLEMENTED, changed([](RawWindow& w) { w.indicator = FromTarget | FromSource; })},
        {"decoder target window overflows a usize_t", XD3_INVALID_INPUT, changed([](RawWindow& w) { w.copyLength = ~u64{0}; })},
        {"hard window size exceeded", XD3_INVALID_INPUT, changed([](RawWindow& w) { w.targetLength = VcdiffMaxWindow + 1; })},
        {"unrecognized delta indicator bits set", XD3_INVALID_INPUT, changed([](RawWindow& w) { w.deltaIndicator = 8; })},
        {"invalid delta indicator bits set", XD3_INVALID_INPUT, changed([](RawWindow& w) { w.deltaIndicator = 1; })},
        {"incorrect encoding length (redundent)", XD3_INVALID_INPUT, changed([](RawWindow& w) { w.deltaLengthError = 1; })},
        {"decoder section size overflow", XD3_INTERNAL, patchOf(wrapped)},
        {"sections larger than their window", XD3_INVALID_INPUT,
         patchOf(join({{0, Plain}, number((u64{1} << 50) + 12), {1, 0}, number(u64{1} << 50), {0, 0}}))},
        {"eof in decode", XD3_INVALID_INPUT, patchOf({0, Plain, 20})},
    });
}

TEST(VcdiffRefusals, Instructions) {
    // The checksum field stays 0, but the Adler-32 of the one byte 'x' is 0x00790079.
    RawWindow unlike = window(1, {OpAdd, 1}, {'x'});
    unlike.indicator |= Checked;
    // The copy wants source bytes 995 to 1004, but the file ends after byte 999. The segment
    // itself may reach beyond the end; the expected message concerns the file.
    RawWindow beyondFile = window(10, {OpCopy, 10}, {}, {0});
    beyondFile.copyOffset = 995;
    // Address 100 is refused because it is the current position, where nothing has been written
    // yet. The copy of 4 from 97 would need 97 to 100, one byte more than the segment has. The
    // same-mode copy takes one address byte, and its section is empty.
    check({
        {"end-of-input in read_integer", XD3_INVALID_INPUT, patchWith(window(1, {OpAdd}))},
        {"overflow in read_intger", XD3_INVALID_INPUT, patchWith(window(1, join({{OpAdd}, ByteString(11, 0xFF)})))},
        {"address underflow", XD3_INVALID_INPUT, patchWith(window(4, {OpCopySame, 4}))},
        {"address too large", XD3_INVALID_INPUT, patchWith(window(4, {OpCopy, 4}, {}, {100}))},
        {"size too large", XD3_INVALID_INPUT, patchWith(window(4, {OpCopy, 4}, {}, {97}))},  // crosses from the source into the target
        {"size too large", XD3_INVALID_INPUT, patchWith(window(4, {OpAdd, 5}, {1, 2, 3, 4, 5}))},
        {"size too large", XD3_INVALID_INPUT, patchWith(window(4, join({{OpRun}, number(~u64{0})}), {1}))},
        {"data underflow", XD3_INVALID_INPUT, patchWith(window(4, {OpAdd, 4}, {1, 2, 3}))},
        {"data underflow", XD3_INVALID_INPUT, patchWith(window(4, {OpRun, 4}))},
        {"source file too short", XD3_INVALID_INPUT, patchWith(beyondFile)},
        {"wrong window length", XD3_INVALID_INPUT, patchWith(window(4, {OpAdd, 3}, {1, 2, 3}))},
        {"extra data section", XD3_INVALID_INPUT, patchWith(window(1, {OpAdd, 1}, {1, 2}))},
        {"extra address section", XD3_INVALID_INPUT, patchWith(window(1, {OpAdd, 1}, {1}, {1}))},
        {"target window checksum mismatch", XD3_INVALID_INPUT, patchWith(unlike)},
    });
}

// Compresses in the simplest way: each byte's code is the byte itself. By default, `lengths` gives all 256 codes the length 8: the bit 1 stands for this
// length, and the eight bits 0 repeat the length 1 + 2 + 4 + ... + 128 times.
static ByteString flatHuffman(u64 size, const ByteString& bytes, u32 lengths = 0b1'0000'0000, unsigned lengthBits = 1) {
    // This is only the size that the decoder is told. Tests pass a different number of bytes to
    // make the section end too early or too late.
    ByteString out = number(size);
    BitWriter bits(out);
    bits.put(0, 3);  // number of groups minus 1
    bits.put(0, 4);  // number of the following code lengths minus 7; only symbol 0 (repeat) and symbol 6 (length 8) have a code
    // Both symbols have codes of equal length, so symbol 0 gets the lower one: bits 0 and 1 for
    // one-bit codes, or 00 and 01 for two-bit codes, which leaves 10 and 11 without a meaning.
    for (const u32 length : {lengthBits, 0u, 0u, 0u, 0u, 0u, lengthBits}) bits.put(length, 4);
    bits.put(lengths, 9);
    for (const u8 byte : bytes) bits.put(byte, 8);
    return out;
}

TEST(VcdiffRefusals, CompressedSections) {
    // The header bytes 1, 1 announce a secondary compressor and its ID, and the delta indicator 1
    // marks only the data section as compressed.
    const auto compressed = [](const ByteString& data) {
        RawWindow raw = window(3, {OpAdd, 3}, data);
        raw.deltaIndicator = 1;
        return patchWith(raw, {1, 1});
    };
    // The undamaged section has to decode first; otherwise the refusals below could come from a
    // mistake in flatHuffman.
    EXPECT_EQ(DecodeRun_Of(compressed(flatHuffman(3, {'a', 'b', 'c'})), Source).target, (ByteString{'a', 'b', 'c'}));
    // The code description takes 44 bits. Three bytes then end at bit 68, in the ninth byte, while
    // five end at bit 84, so whole bytes are left over. Nine bits 0 make a repeat of 1 + 2 + ... +
    // 256 = 511, more than the 256 lengths wanted. With two-bit codes, the bits 11 match no code.
    check({
        {"secondary decoder invalid output size", XD3_INVALID_INPUT, compressed({0, 1})},
        {"secondary decoder invalid output size", XD3_INVALID_INPUT, compressed(flatHuffman(1 << 20, {'a'}))},
        {"secondary decoder end of input", XD3_INVALID_INPUT, compressed(flatHuffman(3, {'a'}))},
        {"secondary decoder end of input", XD3_INTERNAL, compressed({3, 0})},
        {"secondary decoder end of input", XD3_INVALID_INPUT, compressed(flatHuffman(1 << 16, {'a'}))},
        {"secondary decoder finished with unused input", XD3_INTERNAL, compressed(flatHuffman(3, {'a', 'b', 'c', 'd', 'e'}))},
        {"secondary decoder invalid repeat code", XD3_INVALID_INPUT, compressed(flatHuffman(3, {0, 0, 0}, 0))},
        {"secondary decoder invalid code", XD3_INVALID_INPUT, compressed(flatHuffman(3, {0, 0, 0}, 0b1'1111'1111, 2))},
    });
}

TEST(Vcdiff, TellsItsCallerWhatHappens) {
    ByteString patch = patchOf({4, 2, 'h', 'i'});
    // The first window copies source bytes 4 to 11, and the second one, with its offset of 100,
    // copies 104 to 111.
    RawWindow raw = window(8, {OpCopy, 8}, {}, {4});
    PatchEncoder_PutWindow(patch, raw);
    raw.copyOffset = 100;
    PatchEncoder_PutWindow(patch, raw);
    const DecodeRun run = DecodeRun_Of(patch, Source, {.blockSize = 7});  // the decoder rounds the block size up to 8
    EXPECT_EQ(run.statuses, (std::vector<i32>{XD3_GOTHEADER, XD3_GETSRCBLK, XD3_GETSRCBLK, XD3_OUTPUT, XD3_WINFINISH, XD3_WINSTART, XD3_GETSRCBLK, XD3_OUTPUT,
                                              XD3_WINFINISH}));
    // With blocks of 8 bytes, 4 to 11 needs blocks 0 and 1, and 104 to 111 is exactly block 13.
    // This agrees with the three requests for a source block above.
    EXPECT_EQ(run.blocks, (std::vector<u64>{0, 1, 13}));

    VcdiffDecoder decoder;
    VcdiffDecoder_Configure(decoder);
    decoder.input = patch.data();
    decoder.inputCount = patch.size();
    // Steps on without ever supplying the requested source block. The loop relies on the decoder
    // to turn that into a failure.
    while (VcdiffDecoder_Step(decoder) != XD3_INVALID_INPUT) {}
    EXPECT_STREQ(decoder.message, "source input required");
    EXPECT_EQ(VcdiffDecoder_Step(decoder), XD3_INVALID_INPUT);  // after a failure every step fails
    VcdiffDecoder_Release(decoder);
    EXPECT_STREQ(VcdiffDecoder_StatusName(XD3_NOSECOND), "XD3_NOSECOND");
    EXPECT_EQ(VcdiffDecoder_StatusName(XD3_NO_MEMORY), nullptr);
}

TEST(Vcdiff, TakesOnlyAnAvailableCoder) {
    // Also checks that status and message go together: a message comes with XD3_INTERNAL, and no
    // message with XD3_OK. An empty string thus means that the flags were accepted.
    const auto configure = [](u32 flags) {
        VcdiffDecoder decoder;
        const Xd3Status status = VcdiffDecoder_Configure(decoder, {.flags = flags});
        EXPECT_EQ(status, decoder.message ? XD3_INTERNAL : XD3_OK);
        return std::string(decoder.message ? decoder.message : "");
    };
    // An extra bit is accepted next to an available coder, whereas 0x200 without a coder is
    // refused. Two coders at once are refused even though one of them is available.
    EXPECT_EQ(configure(XD3_SEC_DJW | 0x80), "");
    EXPECT_EQ(configure(XD3_SEC_FGK), "unavailable secondary compressor: FGK Adaptive Huffman");
    EXPECT_EQ(configure(XD3_SEC_LZMA), "unavailable secondary compressor: LZMA");
    EXPECT_EQ(configure(XD3_SEC_DJW | XD3_SEC_FGK), "too many secondary compressor types set");
    EXPECT_EQ(configure(0x200), "XD3_SEC flags require a secondary compressor type");
}
