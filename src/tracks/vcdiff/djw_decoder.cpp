// A compressed section begins with its expanded size. Then follow, bit by bit: the number of groups (each is a Huffman code), the sector size, the code for
// code lengths, the code lengths of all groups, the code for selectors, for each sector (a piece of the output) a selector that names its group, and the data.
// A section with a single group has no sector size and no selectors.
#include "tracks/vcdiff/djw_decoder.h"
#include "core/job.h"
#include <algorithm>
#include <array>
#include <span>

const VcdiffSecondaryCoder DjwCoder = {1, "Static Huffman", 1, DjwDecoder_New, DjwDecoder_Delete, DjwDecoder_Init, DjwDecoder_Decode};

static constexpr u32 MaxGroups = 8;
static constexpr u32 ByteValues = 256;
static constexpr u32 SectorUnit = 5;
static constexpr u32 RunCodes = 2;
static constexpr u32 LengthSymbols = 22;
static constexpr u32 MinLengthFields = 7;
static constexpr u32 MaxGroupCode = 20;

// Sizes, in bits, of the numbers that are sent without a Huffman code.
static constexpr u32 GroupsBits = 3, SectorSizeBits = 5, LengthsBits = 4, LengthBits = 4, SelectorLengthBits = 3;
static_assert((1 << LengthsBits) - 1 + MinLengthFields == LengthSymbols);

// Code lengths in bits, 0 for no code, in the order that the format prescribes.
static constexpr std::array<u8, MaxGroupCode + 1> LengthOrder = {0, 4, 5, 6, 7, 8, 9, 10, 3, 11, 2, 12, 13, 1, 14, 15, 16, 17, 18, 19, 20};

struct BitReader {
    VcdiffDecoder& decoder;
    const u8*& cursor;
    const u8* end;
    u32 byte = 0;
    u32 mask = 0x100;  // the next bit of `byte`, the lowest bit first; 0x100: the byte is used up

    bool read(u32& bit) {
        if (mask == 0x100) {
            if (cursor == end) return false;
            byte = *cursor++;
            mask = 1;
        }
        bit = (byte & mask) != 0;
        mask <<= 1;
        return true;
    }
    Xd3Status field(u32 bits, u32& value) {
        value = 0;
        for (u32 bit; bits > 0; bits--) {
            if (!read(bit)) return Vcdiff_Fail(decoder, XD3_INTERNAL, "secondary decoder end of input");
            value = value << 1 | bit;
        }
        return XD3_OK;
    }
};

static Xd3Status invalid(VcdiffDecoder& d, const char* message) { return Vcdiff_Fail(d, XD3_INVALID_INPUT, message); }

// A canonical Huffman code: codes count up from shorter to longer ones and, within a length, in the order of their symbols.
struct CodeTable {
    u32 minLength, maxLength;
    std::array<u32, MaxGroupCode + 1> limit;  // for each length from `minLength` on; a value above this limit is no code of this length
    std::array<u32, MaxGroupCode + 1> base;   // for each length: a code of this length minus this value is the index of its symbol in `symbols`
    u32 count;
    std::array<u8, ByteValues> symbols;

    void build(std::span<const u8> lengths);
    Xd3Status decode(BitReader& bits, u32& symbol) const;
};

void CodeTable::build(std::span<const u8> lengths) {
    minLength = maxLength = count = 0;
    u32 code = 0;
    for (u32 length = 1; length <= MaxGroupCode; length++) {
        const u32 shorter = count;
        for (std::size_t symbol = 0; symbol < lengths.size(); symbol++) {
            if (lengths[symbol] == length) symbols[count++] = static_cast<u8>(symbol);
        }
        if (count == 0) continue;
        if (minLength == 0) minLength = length;
        if (count > shorter) maxLength = length;
        base[length] = code - shorter;
        code += count - shorter;
        limit[length] = code - 1;
        code <<= 1;
    }
}

Xd3Status CodeTable::decode(BitReader& bits, u32& symbol) const {
    u32 code = 0;
    u32 bit;
    for (u32 length = 1; bits.read(bit); length++) {
        if (length > maxLength) return invalid(bits.decoder, "secondary decoder invalid code");
        code = code << 1 | bit;
        if (length < minLength || code > limit[length]) continue;
        const u32 place = code - base[length];
        if (place >= count) return invalid(bits.decoder, "secondary decoder invalid code");
        symbol = symbols[place];
        return XD3_OK;
    }
    return invalid(bits.decoder, "secondary decoder end of input");
}

// Reads `values`. Each one is sent as a position in `list`, and then moves to the list's front. A run of the front value is sent as its length in bijective
// base 2: symbol 0 is the digit 1, symbol 1 the digit 2, and the lowest digit comes first. skip: 0 for selectors; for code lengths, the distance to the same
// byte's length in the group before. If that length is 0, this one is 0, too, and isn't sent.
static Xd3Status readMoveToFront(BitReader& bits, const CodeTable& code, std::span<u8> list, std::span<u8> values, std::size_t skip) {
    u64 repeat = 0;
    u32 shift = 0;
    std::size_t at = 0;
    while (at < values.size()) {
        if (skip && at >= skip && values[at - skip] == 0) {
            values[at++] = 0;
            continue;
        }
        if (repeat > 0) {
            values[at++] = list[0];
            repeat--;
            continue;
        }
        u32 symbol;
        if (const Xd3Status status = code.decode(bits, symbol)) return status;
        if (symbol < RunCodes) {
            repeat = u64{symbol + 1} << shift++;
            continue;
        }
        const auto entry = list.begin() + (symbol - 1);
        std::rotate(list.begin(), entry, entry + 1);
        values[at++] = list[0];
        shift = 0;
    }
    return repeat > 0 ? invalid(bits.decoder, "secondary decoder invalid repeat code") : XD3_OK;
}

static Xd3Status readLengthCode(BitReader& bits, CodeTable& code) {
    std::array<u8, LengthSymbols> lengths = {};
    u32 fields;
    if (const Xd3Status status = bits.field(LengthsBits, fields)) return status;
    for (u32 symbol = 0; symbol < fields + MinLengthFields; symbol++) {
        u32 length;
        if (const Xd3Status status = bits.field(LengthBits, length)) return status;
        lengths[symbol] = static_cast<u8>(length);
    }
    code.build(lengths);
    return XD3_OK;
}

static Xd3Status readGroupCodes(BitReader& bits, std::span<CodeTable> groups) {
    CodeTable lengthCode;
    if (const Xd3Status status = readLengthCode(bits, lengthCode)) return status;
    std::array<u8, MaxGroups * ByteValues> lengths;
    std::array<u8, LengthOrder.size()> list = LengthOrder;
    const std::span used(lengths.data(), groups.size() * ByteValues);
    if (const Xd3Status status = readMoveToFront(bits, lengthCode, list, used, ByteValues)) return status;
    for (std::size_t group = 0; group < groups.size(); group++) groups[group].build(used.subspan(group * ByteValues, ByteValues));
    return XD3_OK;
}

static Xd3Status readSelectors(BitReader& bits, u32 groups, std::span<u8> selectors) {
    std::array<u8, MaxGroups + 1> lengths;
    std::array<u8, MaxGroups> list;
    for (u32 symbol = 0; symbol <= groups; symbol++) {
        u32 length;
        if (const Xd3Status status = bits.field(SelectorLengthBits, length)) return status;
        lengths[symbol] = static_cast<u8>(length);
    }
    for (u32 group = 0; group < groups; group++) list[group] = static_cast<u8>(group);
    CodeTable code;
    code.build({lengths.data(), groups + 1});
    return readMoveToFront(bits, code, {list.data(), groups}, selectors, 0);
}

static Xd3Status readSector(BitReader& bits, const CodeTable& code, u8*& output, const u8* end) {
    constexpr std::uintptr_t BytesBetweenChecks = 65536;
    while (output != end) {
        if (reinterpret_cast<std::uintptr_t>(output) % BytesBetweenChecks == 0 && Job_IsStopped()) return invalid(bits.decoder, "stopped");
        u32 symbol = 0;
        if (const Xd3Status status = code.decode(bits, symbol)) return status;
        *output++ = static_cast<u8>(symbol);
    }
    return XD3_OK;
}

// Reads the data of a section with several Huffman codes: first a selector for each sector of the output, which chooses the sector's code, then the sectors.
static Xd3Status readSectors(BitReader& bits, std::span<const CodeTable> groups, u64 sectorSize, u8*& output, u8* outputEnd) {
    VcdiffDecoder& d = bits.decoder;
    const u64 sectors = 1 + static_cast<u64>(outputEnd - output - 1) / sectorSize;
    u8* const selectors = static_cast<u8*>(d.allocate(d.opaque, sectors, 1));
    if (!selectors) return Vcdiff_Fail(d, XD3_NO_MEMORY, "out of memory");
    Xd3Status status = readSelectors(bits, static_cast<u32>(groups.size()), {selectors, sectors});
    for (u64 sector = 0; sector < sectors && status == XD3_OK; sector++) {
        const u64 size = std::min(sectorSize, static_cast<u64>(outputEnd - output));
        status = readSector(bits, groups[selectors[sector]], output, output + size);
    }
    d.free(d.opaque, selectors);
    return status;
}

void* DjwDecoder_New(VcdiffDecoder& decoder) { return decoder.allocate(decoder.opaque, 1, 4); }
void DjwDecoder_Delete(VcdiffDecoder& decoder, void* stream) { decoder.free(decoder.opaque, stream); }
Xd3Status DjwDecoder_Init(VcdiffDecoder&, void*) { return XD3_OK; }

Xd3Status DjwDecoder_Decode(VcdiffDecoder& decoder, void*, const u8*& input, const u8* inputEnd, u8*& output, u8* outputEnd) {
    if (output == outputEnd) return invalid(decoder, "secondary decoder invalid input");
    // Every byte of the output needs at least one bit of input. Checked first, since a run of selectors can fill memory with hardly any input.
    if (static_cast<u64>(outputEnd - output) / 8 > static_cast<u64>(inputEnd - input)) return invalid(decoder, "secondary decoder end of input");

    BitReader bits{decoder, input, inputEnd};
    u32 more;
    if (const Xd3Status status = bits.field(GroupsBits, more)) return status;
    u32 sectorUnits = 0;
    if (more > 0) {
        if (const Xd3Status status = bits.field(SectorSizeBits, sectorUnits)) return status;
    }
    std::array<CodeTable, MaxGroups> tables;
    const std::span groups(tables.data(), more + 1);
    if (const Xd3Status status = readGroupCodes(bits, groups)) return status;
    if (more == 0) return readSector(bits, groups[0], output, outputEnd);
    return readSectors(bits, groups, u64{sectorUnits + 1} * SectorUnit, output, outputEnd);
}
