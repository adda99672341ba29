// Prepares, steps and releases a VCDIFF decoder, and reads the headers. If the input ends within a header, reading continues there with the next input.
#include "tracks/vcdiff/djw_decoder.h"
#include "tracks/vcdiff/vcdiff_window.h"
#include <algorithm>
#include <bit>
#include <cstdlib>

// Limits a single allocation, so that a hostile number in a delta can't fill the computer's memory.
static constexpr std::size_t MaxAllocation = Vcdiff_MostSectionBytes(VcdiffMaxWindow) + (std::size_t{1} << 20);

// A value above 7 has a bit set beyond the lowest three, so a single comparison finds unknown bits
// in the header, window and delta indicators.
static constexpr u8 KnownIndicatorBits = 7;
static constexpr u32 Magic = 0xD6C3C4;

// The limit is tested by division because `count * size` could overflow. A size of 0 skips that
// test, which would divide by zero. A request for nothing still gets one byte, so that null means
// failure only.
void* Vcdiff_DefaultAlloc(void*, std::size_t count, std::size_t size) {
    if (size != 0 && count > MaxAllocation / size) return nullptr;
    return std::malloc(std::max<std::size_t>(count * size, 1));
}

void Vcdiff_DefaultFree(void*, void* memory) { std::free(memory); }

// Sets the message and hands the status back, so callers can fail in a single return statement.
// The state isn't changed here: VcdiffDecoder_Step decides from the status whether the decoder can
// go on.
Xd3Status Vcdiff_Fail(VcdiffDecoder& decoder, Xd3Status status, const char* message) {
    decoder.message = message;
    return status;
}

// Not a failure, although it goes through Vcdiff_Fail: the state stays as it is, so the same step
// function runs again when input has arrived.
Xd3Status Vcdiff_NeedInput(VcdiffDecoder& decoder) { return Vcdiff_Fail(decoder, XD3_INPUT, "further input required"); }

static Xd3Status checkFlags(VcdiffDecoder& d) {
    const u32 type = d.flags & XD3_SEC_TYPE;
    if (std::popcount(type) > 1) return Vcdiff_Fail(d, XD3_INTERNAL, "too many secondary compressor types set");
    if (type == 0 && (d.flags & XD3_SEC_NOSECTION)) return Vcdiff_Fail(d, XD3_INTERNAL, "XD3_SEC flags require a secondary compressor type");
    if (type == XD3_SEC_FGK) return Vcdiff_Fail(d, XD3_INTERNAL, "unavailable secondary compressor: FGK Adaptive Huffman");
    if (type == XD3_SEC_LZMA) return Vcdiff_Fail(d, XD3_INTERNAL, "unavailable secondary compressor: LZMA");
    return XD3_OK;
}

// Overwrites the whole decoder, so anything it still owns must be released before. The allocator
// is set before the flags are checked, and stays usable for a release if they are refused.
Xd3Status VcdiffDecoder_Configure(VcdiffDecoder& decoder, const VcdiffDecoderConfig& config) {
    decoder = {};
    decoder.allocate = config.allocate ? config.allocate : Vcdiff_DefaultAlloc;
    decoder.free = config.free ? config.free : Vcdiff_DefaultFree;
    decoder.opaque = config.opaque;
    decoder.flags = config.flags;
    decoder.codeTable = &Vcdiff_DefaultCodeTable();
    return checkFlags(decoder);
}

// Call this after VcdiffDecoder_Configure, which would clear the pointer again. The source is
// changed in place and must outlive its use by the decoder. Its block size is rounded up to a
// power of two, so that a shift and a mask can split an offset into block number and position:
// 5000 becomes 8192, with shift 13 and mask 8191.
void VcdiffDecoder_AttachSource(VcdiffDecoder& decoder, VcdiffSource& source) {
    source.blockSize = std::bit_ceil(source.blockSize);
    source.shift = static_cast<u32>(std::countr_zero(source.blockSize));
    source.mask = source.blockSize - 1;
    source.block = VcdiffNoBlock;
    decoder.source = &source;
}

// Clearing the decoder has to come last, since the allocator, its `opaque` pointer and the
// secondary coder are needed to free the rest. Afterwards it must be configured again before use.
void VcdiffDecoder_Release(VcdiffDecoder& decoder) {
    const auto drop = [&](void* memory) {
        if (memory) decoder.free(decoder.opaque, memory);
    };
    for (VcdiffSection& section : decoder.sections) {
        drop(section.gathered.bytes);
        drop(section.expanded.bytes);
        if (section.secondary) decoder.secondaryCoder->destroy(decoder, section.secondary);
    }
    drop(decoder.target.bytes);
    decoder = {};
}

// True where an input may properly end: between two windows, after a header without windows, or
// before anything was read. An empty input therefore counts as complete.
bool VcdiffDecoder_IsComplete(const VcdiffDecoder& decoder) { return decoder.state == VcdiffState::Magic || decoder.state == VcdiffState::WindowIndicator; }

const char* VcdiffDecoder_StatusName(i32 status) {
    static constexpr const char* Names[] = {"XD3_INPUT",      "XD3_OUTPUT",   "XD3_GETSRCBLK", "XD3_GOTHEADER",     "XD3_WINSTART", "XD3_WINFINISH",
                                            "XD3_TOOFARBACK", "XD3_INTERNAL", "XD3_INVALID",   "XD3_INVALID_INPUT", "XD3_NOSECOND", "XD3_UNIMPLEMENTED"};
    // The status codes descend one by one from XD3_INPUT, so the distance from it is the index.
    // `Names` must keep this order. Codes outside the range give null.
    return status <= XD3_INPUT && status >= XD3_UNIMPLEMENTED ? Names[XD3_INPUT - status] : nullptr;
}

// XD3_OK makes the loop in VcdiffDecoder_Step go straight on with the new state.
static Xd3Status next(VcdiffDecoder& d, VcdiffState state) {
    d.state = state;
    return XD3_OK;
}

// Doesn't check the count: callers make sure that `inputCount` covers it. The result points into
// the input itself.
static const u8* take(VcdiffDecoder& d, u64 count) {
    const u8* bytes = d.input;
    d.input += count;
    d.inputCount -= count;
    return bytes;
}

static Xd3Status readByte(VcdiffDecoder& d, u8& value) {
    if (d.inputCount == 0) return Vcdiff_NeedInput(d);
    value = *take(d, 1);
    return XD3_OK;
}

// Each byte carries seven bits, the highest digit first, and its top bit says that another byte
// follows: 0x81 0x00 is 1 * 128 + 0 = 128. The digits so far are kept in `d.integer`, so an
// integer may be split between two inputs. It has to be 0 again before the next integer starts.
static Xd3Status readInteger(VcdiffDecoder& d, u64& value) {
    for (u8 byte = 0x80; byte & 0x80;) {
        if (const Xd3Status status = readByte(d, byte)) return status;
        if (!Vcdiff_AddDigit(d.integer, byte)) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "overflow in decode_integer");
    }
    value = d.integer;
    d.integer = 0;
    return XD3_OK;
}

// four bytes, the most significant one first
static Xd3Status readField(VcdiffDecoder& d, u32& value) {
    // The count is kept in the decoder, so a field cut off after two bytes continues with the
    // third. Only the count is reset afterwards, as four shifts by 8 push the previous field out
    // of the 32 bits.
    for (; d.fieldBytes < 4; d.fieldBytes++) {
        u8 byte;
        if (const Xd3Status status = readByte(d, byte)) return status;
        d.field = d.field << 8 | byte;
    }
    value = d.field;
    d.fieldBytes = 0;
    return XD3_OK;
}

// The number of bytes in the shortest encoding: the bit width divided by 7, rounded up. 127 has 7
// bits and takes one byte, 128 has 8 and takes two. 0 has no bits, but still takes a byte.
static u64 encodedSize(u64 value) { return value == 0 ? 1 : (static_cast<u64>(std::bit_width(value)) + 6) / 7; }

static Xd3Status readMagic(VcdiffDecoder& d) {
    u32 magic;
    if (const Xd3Status status = readField(d, magic)) return status;
    if (magic >> 8 != Magic) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "not a VCDIFF input");
    if (magic & 0xFF) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "VCDIFF input version > 0 is not supported");
    return next(d, VcdiffState::HeaderIndicator);
}

static Xd3Status readHeaderIndicator(VcdiffDecoder& d) {
    if (const Xd3Status status = readByte(d, d.headerIndicator)) return status;
    if (d.headerIndicator > KnownIndicatorBits) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "unrecognized header indicator bits set");
    return next(d, VcdiffState::SecondaryId);
}

static Xd3Status readSecondaryId(VcdiffDecoder& d) {
    // Without this flag `secondaryCoder` stays null, by which readDeltaIndicator later recognizes
    // that no section may be compressed.
    if (!(d.headerIndicator & VCD_SECONDARY)) return next(d, VcdiffState::CodeTableLength);
    if (const Xd3Status status = readByte(d, d.secondaryId)) return status;
    switch (d.secondaryId) {
    case 1: d.secondaryCoder = &DjwCoder; return next(d, VcdiffState::CodeTableLength);
    case 2: return Vcdiff_Fail(d, XD3_INTERNAL, "unavailable secondary compressor: LZMA");
    case 16: return Vcdiff_Fail(d, XD3_INTERNAL, "unavailable secondary compressor: FGK Adaptive Huffman");
    default: return Vcdiff_Fail(d, XD3_INVALID_INPUT, "unknown secondary compressor ID");
    }
}

// A delta with its own code table goes through the states up to refuseCodeTable and ends there;
// the values read on the way are dropped. Other deltas skip these states and use the default table
// set by VcdiffDecoder_Configure.
static Xd3Status readCodeTableLength(VcdiffDecoder& d) {
    if (!(d.headerIndicator & VCD_CODETABLE)) return next(d, VcdiffState::AppHeaderLength);
    u64 length;
    if (const Xd3Status status = readInteger(d, length)) return status;
    if (length <= 2) return Vcdiff_Fail(d, XD3_NO_MEMORY, "invalid code table size");
    return next(d, VcdiffState::NearSize);
}

static Xd3Status readNearSize(VcdiffDecoder& d) {
    u8 size;
    if (const Xd3Status status = readByte(d, size)) return status;
    return next(d, VcdiffState::SameSize);
}

static Xd3Status readSameSize(VcdiffDecoder& d) {
    u8 size;
    if (const Xd3Status status = readByte(d, size)) return status;
    return next(d, VcdiffState::CodeTableData);
}

static Xd3Status refuseCodeTable(VcdiffDecoder& d) { return Vcdiff_Fail(d, XD3_UNIMPLEMENTED, "VCD_CODETABLE support was removed"); }

static Xd3Status readAppHeaderLength(VcdiffDecoder& d) {
    if (!(d.headerIndicator & VCD_APPHEADER)) return next(d, VcdiffState::WindowIndicator);
    if (const Xd3Status status = readInteger(d, d.appHeaderLength)) return status;
    if (d.appHeaderLength == ~u64{0}) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "exceptional appheader size");
    return next(d, VcdiffState::AppHeader);
}

// Drops the bytes without storing them, over as many inputs as it takes: of 10 bytes with 4 at
// hand, it takes 4, asks for input, and later takes the other 6. An empty header passes at once.
static Xd3Status skipAppHeader(VcdiffDecoder& d) {
    const u64 count = std::min(d.inputCount, d.appHeaderLength - d.appHeaderRead);
    if (count) take(d, count);
    d.appHeaderRead += count;
    return d.appHeaderRead < d.appHeaderLength ? Vcdiff_NeedInput(d) : next(d, VcdiffState::WindowIndicator);
}

// True if exactly one of the two bits is set. Otherwise no copy length and offset are read.
static bool hasCopyWindow(const VcdiffDecoder& d) {
    const u8 from = d.windowIndicator & (VCD_SOURCE | VCD_TARGET);
    return from == VCD_SOURCE || from == VCD_TARGET;
}

static Xd3Status readWindowIndicator(VcdiffDecoder& d) {
    // Must come before `windowStart` is changed: if the input is empty, this function runs again,
    // and the length would be added twice.
    if (const Xd3Status status = readByte(d, d.windowIndicator)) return status;
    if (d.windowStart + d.targetLength < d.windowStart) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "decoder file offset overflow");
    // `targetLength` is still that of the previous window, or 0 before the first. Windows of 100
    // and 50 bytes thus start at 0 and 100, and a third one at 150.
    d.windowStart += d.targetLength;
    if (d.windowIndicator > KnownIndicatorBits) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "unrecognized window indicator bits set");
    // A window without a copy window skips the states that read these, and finishHeader starts at
    // `copyLength`.
    d.copyLength = d.copyOffset = 0;
    d.addresses = {};
    return next(d, hasCopyWindow(d) ? VcdiffState::CopyLength : VcdiffState::DeltaLength);
}

static Xd3Status readCopyLength(VcdiffDecoder& d) {
    if (const Xd3Status status = readInteger(d, d.copyLength)) return status;
    return next(d, VcdiffState::CopyOffset);
}

static Xd3Status readCopyOffset(VcdiffDecoder& d) {
    if (const Xd3Status status = readInteger(d, d.copyOffset)) return status;
    const u64 end = d.copyOffset + d.copyLength;
    if (end < d.copyOffset) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "decoder copy window overflows a file offset");
    // A window may copy only from the output of earlier windows, which ends at `windowStart`.
    if ((d.windowIndicator & VCD_TARGET) && end > d.windowStart) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "VCD_TARGET window out of bounds");
    return next(d, VcdiffState::DeltaLength);
}

static Xd3Status readDeltaLength(VcdiffDecoder& d) {
    if (const Xd3Status status = readInteger(d, d.deltaLength)) return status;
    return next(d, VcdiffState::TargetLength);
}

static Xd3Status readTargetLength(VcdiffDecoder& d) {
    if (const Xd3Status status = readInteger(d, d.targetLength)) return status;
    // Positions count through the copy window first and then the target: with 1000 bytes to copy
    // from and 500 to produce, the target takes positions 1000 to 1499.
    d.maxPosition = d.copyLength + d.targetLength;
    if (d.maxPosition < d.copyLength) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "decoder target window overflows a usize_t");
    if (d.targetLength > VcdiffMaxWindow) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "hard window size exceeded");
    return next(d, VcdiffState::DeltaIndicator);
}

static Xd3Status readDeltaIndicator(VcdiffDecoder& d) {
    if (const Xd3Status status = readByte(d, d.deltaIndicator)) return status;
    if (d.deltaIndicator > KnownIndicatorBits) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "unrecognized delta indicator bits set");
    if (d.deltaIndicator && !d.secondaryCoder) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "invalid delta indicator bits set");
    return next(d, VcdiffState::DataLength);
}

template <VcdiffSectionKind Kind> static Xd3Status readSectionLength(VcdiffDecoder& d) {
    if (const Xd3Status status = readInteger(d, d.sections[Kind].size)) return status;
    // Relies on the states following each other in the order of the section kinds. After the last
    // kind comes the checksum.
    return next(d, static_cast<VcdiffState>(static_cast<u32>(VcdiffState::DataLength) + Kind + 1));
}

// Checks that the lengths of the window's parts add up to `deltaLength`, and prepares the reading of the window's sections.
static Xd3Status finishHeader(VcdiffDecoder& d) {
    // The leading 1 is the delta indicator. A window of 200 bytes with a checksum and sections of
    // 50, 3 and 10 bytes gives 1 + 2 + 4 + 51 + 4 + 11 = 73.
    u64 encoded = 1 + encodedSize(d.targetLength) + (d.windowIndicator & VCD_ADLER32 ? 4 : 0);
    for (VcdiffSection& section : d.sections) {
        encoded += encodedSize(section.size) + section.size;
        section.gatheredBytes = 0;
        section.isExpanded = false;
    }
    if (d.deltaLength != encoded) return Vcdiff_Fail(d, XD3_INVALID_INPUT, "incorrect encoding length (redundent)");
    d.sectionBytesRead = 0;
    d.position = d.copyLength;
    d.produced = 0;
    d.state = VcdiffState::DataSection;
    // Either status leaves the loop in VcdiffDecoder_Step, so the caller can look at the header
    // before any section is read. The state is already set, and the next call continues from
    // there.
    return d.windowNumber == 0 ? XD3_GOTHEADER : XD3_WINSTART;
}

// Without the flag, `checksum` keeps its old value, so it means something only together with the
// window's indicator.
static Xd3Status readChecksum(VcdiffDecoder& d) {
    if (d.windowIndicator & VCD_ADLER32) {
        if (const Xd3Status status = readField(d, d.checksum)) return status;
    }
    return finishHeader(d);
}

template <VcdiffSectionKind Kind> static Xd3Status readSection(VcdiffDecoder& d) {
    if (const Xd3Status status = Vcdiff_ReadSection(d, Kind)) return status;
    return next(d, static_cast<VcdiffState>(static_cast<u32>(VcdiffState::DataSection) + Kind + 1));
}

// The state has moved on before Vcdiff_PrepareTarget runs, so that call happens once per window,
// with all three sections read, and isn't repeated if it fails.
static Xd3Status readLastSection(VcdiffDecoder& d) {
    if (const Xd3Status status = readSection<VcdiffAddresses>(d)) return status;
    return Vcdiff_PrepareTarget(d);
}

// `targetLength` is left alone, because readWindowIndicator still needs it to find the start of
// the next window.
static Xd3Status finishWindow(VcdiffDecoder& d) {
    d.windowNumber++;
    d.state = VcdiffState::WindowIndicator;
    return XD3_WINFINISH;
}

// In the order of VcdiffState, without Failed.
static constexpr Xd3Status (*Steps[])(VcdiffDecoder&) = {
    readMagic,
    readHeaderIndicator,
    readSecondaryId,
    readCodeTableLength,
    readNearSize,
    readSameSize,
    refuseCodeTable,
    readAppHeaderLength,
    skipAppHeader,
    readWindowIndicator,
    readCopyLength,
    readCopyOffset,
    readDeltaLength,
    readTargetLength,
    readDeltaIndicator,
    readSectionLength<VcdiffData>,
    readSectionLength<VcdiffInstructions>,
    readSectionLength<VcdiffAddresses>,
    readChecksum,
    readSection<VcdiffData>,
    readSection<VcdiffInstructions>,
    readLastSection,
    Vcdiff_EmitWindow,
    finishWindow,
};
// This checks only the number of entries; their order has to be kept by hand.
static_assert(std::size(Steps) == static_cast<std::size_t>(VcdiffState::Failed));

Xd3Status VcdiffDecoder_Step(VcdiffDecoder& decoder) {
    // Failed has no entry in `Steps`, so this also guards the index. It replaces the message of
    // the first failure, which should be read before another call.
    if (decoder.state >= VcdiffState::Failed) return Vcdiff_Fail(decoder, XD3_INVALID_INPUT, "invalid state");
    Xd3Status status = XD3_OK;
    while (status == XD3_OK) status = Steps[static_cast<u32>(decoder.state)](decoder);
    // The codes from XD3_INPUT down to XD3_WINFINISH are pauses, after which the caller may step
    // again. Any other status is final.
    const bool goesOn = status <= XD3_INPUT && status >= XD3_WINFINISH;
    if (!goesOn) decoder.state = VcdiffState::Failed;
    return status;
}
