// The instructions of a window (RFC 3284, section 5).
#include "core/job.h"
#include "tracks/vcdiff/vcdiff_window.h"
#include <algorithm>
#include <cstring>

// Mode 0 sends the address itself, mode 1 the distance back from the current position, modes 2 to
// 5 an offset from a `near` entry, and modes 6 to 8 a single byte that picks a `same` entry.
static constexpr u8 ModeHere = 1;
static constexpr u8 ModeNear = 2;
static constexpr u8 ModeSame = ModeNear + VcdiffNearSize;
static constexpr u8 Modes = ModeSame + VcdiffSameSize;

// An instruction byte is an index into this table, so the order of the loops is part of the
// format: 1 run, 18 adds, 9 * 16 copies, 6 * 12 + 3 * 4 pairs of add and copy, and 9 pairs of copy
// and add make 256. Size 0 means that the size follows in the instruction section. Index 163, for
// example, adds 1 byte and then copies 4 with mode 0.
static constexpr VcdiffCodeTable buildDefaultCodeTable() {
    VcdiffCodeTable table = {};
    std::size_t at = 0;
    table[at++] = {VcdiffRun, 0, VcdiffNoop, 0};
    for (u8 size = 0; size <= 17; size++) table[at++] = {VcdiffAdd, size, VcdiffNoop, 0};
    for (u8 mode = 0; mode < Modes; mode++) {
        table[at++] = {static_cast<u8>(VcdiffCopy + mode), 0, VcdiffNoop, 0};
        for (u8 size = 4; size <= 18; size++) table[at++] = {static_cast<u8>(VcdiffCopy + mode), size, VcdiffNoop, 0};
    }
    for (u8 mode = 0; mode < Modes; mode++) {
        const u8 longest = mode < ModeSame ? 6 : 4;
        for (u8 add = 1; add <= 4; add++) {
            for (u8 copy = 4; copy <= longest; copy++) table[at++] = {VcdiffAdd, add, static_cast<u8>(VcdiffCopy + mode), copy};
        }
    }
    for (u8 mode = 0; mode < Modes; mode++) table[at++] = {static_cast<u8>(VcdiffCopy + mode), 4, VcdiffAdd, 1};
    return table;
}

const VcdiffCodeTable& Vcdiff_DefaultCodeTable() {
    static constexpr VcdiffCodeTable Table = buildDefaultCodeTable();
    return Table;
}

static Xd3Status invalid(VcdiffDecoder& d, const char* message) { return Vcdiff_Fail(d, XD3_INVALID_INPUT, message); }

// Turns a sent address into a position and stores it in both caches, whatever the mode. The result
// is unchecked: in mode 1 a distance beyond `position` wraps to a huge number, which
// `Vcdiff_ParseHalfInstruction` then refuses.
static Xd3Status readAddress(VcdiffDecoder& d, u8 mode, u64& address) {
    VcdiffSection& section = d.sections[VcdiffAddresses];
    VcdiffAddressCache& cache = d.addresses;
    if (mode < ModeSame) {
        if (const Xd3Status status = Vcdiff_ReadInteger(d, section, address)) return status;
        if (mode == ModeHere) address = d.position - address;
        if (mode >= ModeNear) address += cache.near[mode - ModeNear];
    } else {
        if (section.cursor == section.end) return invalid(d, "address underflow");
        // Each `same` mode covers 256 entries. Address 1068 was stored at 1068 % 768 = 300, so
        // mode 7 with byte 44 finds it: 1 * 256 + 44.
        address = cache.same[(mode - ModeSame) * 256 + *section.cursor++];
    }
    cache.near[cache.slot] = address;
    cache.slot = (cache.slot + 1) % VcdiffNearSize;
    cache.same[address % cache.same.size()] = address;
    return XD3_OK;
}

// Reads the size and address of half an instruction but writes no target bytes. `position` moves
// on here, so the address of a second half is already measured from the end of the first.
Xd3Status Vcdiff_ParseHalfInstruction(VcdiffDecoder& decoder, u8 type, u8 size, VcdiffHalfInstruction& half) {
    half.type = type;
    half.size = size;
    if (size == 0) {
        if (const Xd3Status status = Vcdiff_ReadInteger(decoder, decoder.sections[VcdiffInstructions], half.size)) return status;
    }
    if (type >= VcdiffCopy) {
        if (const Xd3Status status = readAddress(decoder, type - VcdiffCopy, half.address)) return status;
        if (half.address >= decoder.position) return invalid(decoder, "address too large");
        // A copy that starts in the copy window must also end there. With a `copyLength` of 100,
        // address 90 allows at most 10 bytes.
        if (half.address < decoder.copyLength && half.size > decoder.copyLength - half.address) return invalid(decoder, "size too large");
    }
    // Keeps `position` from passing `maxPosition`. Adding a huge size first could wrap and pass
    // the test.
    if (half.size > decoder.maxPosition - decoder.position) return invalid(decoder, "size too large");
    decoder.position += half.size;
    return XD3_OK;
}

static Xd3Status add(VcdiffDecoder& d, u8* to, u64 size) {
    VcdiffSection& data = d.sections[VcdiffData];
    if (size > static_cast<u64>(data.end - data.cursor)) return invalid(d, "data underflow");
    std::memcpy(to, data.cursor, size);
    data.cursor += size;
    return XD3_OK;
}

static Xd3Status run(VcdiffDecoder& d, u8* to, u64 size) {
    VcdiffSection& data = d.sections[VcdiffData];
    if (data.cursor == data.end) return invalid(d, "data underflow");
    std::memset(to, *data.cursor++, size);
    return XD3_OK;
}

// A copy may read bytes that it has written itself, so each round copies bytes that are already written.
static void copyFromTarget(u8* to, const u8* from, u64 size) {
    // `to` must lie behind `from`, or a round would copy nothing and the loop wouldn't end; the
    // address check during parsing ensures this. At a distance of 3, 10 bytes take rounds of 3, 6
    // and 1, because `from` stays put and the gap grows.
    while (size > 0) {
        const u64 count = std::min(size, static_cast<u64>(to - from));
        std::memcpy(to, from, count);
        to += count;
        size -= count;
    }
}

// Requests a block, or copies the part of `half` that lies in the loaded one. count: number of copied bytes.
static Xd3Status copyFromSource(VcdiffDecoder& d, u8* to, const VcdiffHalfInstruction& half, u64& count) {
    VcdiffSource& source = *d.source;
    const u64 place = source.copyOffset + half.address;
    // With 1024-byte blocks, `copyBlock` 2, `copyOffset` 1000 and address 50, `place` is 1050,
    // which is block 3, offset 26.
    const u64 block = source.copyBlock + (place >> source.shift);
    const u64 offset = place & source.mask;
    if (source.block != block) {
        source.requestedBlock = block;
        return Vcdiff_Fail(d, XD3_GETSRCBLK, "getblk source input");
    }
    // A block that isn't full is taken as the last one, so the whole rest of the copy has to fit
    // in it.
    if (source.blockBytes < source.blockSize && offset + half.size > source.blockBytes) return invalid(d, "source file too short");
    count = std::min(half.size, source.blockSize - offset);
    std::memcpy(to, source.bytes + offset, count);
    return XD3_OK;
}

Xd3Status Vcdiff_OutputHalfInstruction(VcdiffDecoder& decoder, VcdiffHalfInstruction& half) {
    // Only a copy from the source can need several rounds, one for each block it touches. `half`
    // keeps what is left, so a call after XD3_GETSRCBLK resumes at the right byte.
    while (half.size > 0) {
        if (half.size > decoder.target.capacity - decoder.produced) return invalid(decoder, "overflow while decoding");
        u8* const to = decoder.target.bytes + decoder.produced;
        u64 count = half.size;
        Xd3Status status = XD3_OK;
        if (half.type == VcdiffAdd) {
            status = add(decoder, to, count);
        } else if (half.type == VcdiffRun) {
            status = run(decoder, to, count);
        } else if (half.address >= decoder.copyLength) {
            copyFromTarget(to, decoder.target.bytes + (half.address - decoder.copyLength), count);
        } else {
            status = copyFromSource(decoder, to, half, count);
        }
        if (status) return status;
        decoder.produced += count;
        half.size -= count;
        half.address += count;
    }
    return XD3_OK;
}

Xd3Status Vcdiff_PrepareTarget(VcdiffDecoder& decoder) {
    if (decoder.windowIndicator & VCD_TARGET) return Vcdiff_Fail(decoder, XD3_UNIMPLEMENTED, "VCD_TARGET not implemented");
    if (const Xd3Status status = Vcdiff_Reserve(decoder, decoder.target, decoder.targetLength)) return status;
    if (!(decoder.windowIndicator & VCD_SOURCE)) return XD3_OK;
    if (!decoder.source) return invalid(decoder, "source input required");
    // With a `shift` of 14, a copy window at 70000 starts in block 4 at offset 4464.
    decoder.source->copyBlock = decoder.copyOffset >> decoder.source->shift;
    decoder.source->copyOffset = decoder.copyOffset & decoder.source->mask;
    return XD3_OK;
}

// Checks the finished window, and only then passes it on to the caller as `output`.
static Xd3Status handOut(VcdiffDecoder& d) {
    const auto isUsedUp = [&](VcdiffSectionKind kind) { return d.sections[kind].cursor == d.sections[kind].end; };
    if (d.produced != d.targetLength) return invalid(d, "wrong window length");
    if (!isUsedUp(VcdiffData)) return invalid(d, "extra data section");
    if (!isUsedUp(VcdiffAddresses)) return invalid(d, "extra address section");
    if ((d.windowIndicator & VCD_ADLER32) && Vcdiff_Adler32({d.target.bytes, d.produced}) != d.checksum) {
        return invalid(d, "target window checksum mismatch");
    }
    d.output = d.target.bytes;
    d.outputCount = d.produced;
    d.state = VcdiffState::WindowFinished;
    return XD3_OUTPUT;
}

Xd3Status Vcdiff_EmitWindow(VcdiffDecoder& decoder) {
    VcdiffSection& instructions = decoder.sections[VcdiffInstructions];
    // A no-op leaves `half` as it is, which writes nothing because the size has already been
    // counted down to 0.
    const auto parse = [&](u8 type, u8 size, VcdiffHalfInstruction& half) {
        return type == VcdiffNoop ? XD3_OK : Vcdiff_ParseHalfInstruction(decoder, type, size, half);
    };
    constexpr u32 InstructionsBetweenChecks = 65536;
    for (u32 done = 1;; ++done) {
        if (done % InstructionsBetweenChecks == 0 && Job_IsStopped()) return invalid(decoder, "stopped");
        // Comes before parsing, so that a repeated call first finishes what XD3_GETSRCBLK
        // interrupted. The first half goes before the second, which may copy bytes that the first
        // has just written.
        if (const Xd3Status status = Vcdiff_OutputHalfInstruction(decoder, decoder.first)) return status;
        if (const Xd3Status status = Vcdiff_OutputHalfInstruction(decoder, decoder.second)) return status;
        if (instructions.cursor == instructions.end) return handOut(decoder);
        const VcdiffCode code = (*decoder.codeTable)[*instructions.cursor++];
        if (const Xd3Status status = parse(code.type1, code.size1, decoder.first)) return status;
        if (const Xd3Status status = parse(code.type2, code.size2, decoder.second)) return status;
    }
}
