/*
 * Encodes a target as a series of VCDIFF windows, with many random choices so that different seeds
 * reach different opcodes, address modes and segments. For each window a part of the source is
 * chosen, the target bytes are split into adds, runs and copies, and these fill three separate
 * sections for data, instructions and addresses. The sections may then be compressed one by one
 * before the window is written with its lengths. The address caches have to change in the same
 * steps as a decoder's, so addresses are written in the order of the instructions.
 */
#include "tests/tracks/vcdiff/patch_encoder.h"
#include "tests/tracks/vcdiff/huffman_encoder.h"
#include <algorithm>
#include <array>
#include <map>
#include <tuple>
#include <zlib.h>

namespace {

enum Type { Noop, Add, Run, Copy };

// Serves as part of a map key, so the comparison covers each field. A size of 0 means that the
// size follows the opcode as an integer, and a default Half means that there is no second
// instruction.
struct Half {  // an opcode stands for one or two instructions; this is one of them
    Type type = Noop;
    u64 size = 0;
    int mode = 0;
    auto operator<=>(const Half&) const = default;
};

struct Instruction {
    Type type;
    u64 size;
    u64 address;  // address of a copy, counted through the source segment and then the target window
};

// Lines of the code table in RFC 3284, section 5.6, that differ only in the copy's address mode.
struct CodeLine {
    Type type1;
    std::vector<u64> sizes1;
    Type type2;
    std::vector<u64> sizes2;
    int firstMode, lastMode;  // range of the copy's address modes; 0 and 0 without a copy
    int firstIndex;
};

std::vector<u64> range(u64 first, u64 last) {
    std::vector<u64> all;
    for (u64 size = first; size <= last; size++) all.push_back(size);
    return all;
}

std::vector<u64> zeroAnd(std::vector<u64> sizes) {
    sizes.insert(sizes.begin(), 0);
    return sizes;
}

std::map<std::pair<Half, Half>, u8> makeOpcodes() {
    const std::vector<CodeLine> lines = {
        {Run, {0}, Noop, {0}, 0, 0, 0},
        {Add, zeroAnd(range(1, 17)), Noop, {0}, 0, 0, 1},
        {Copy, zeroAnd(range(4, 18)), Noop, {0}, 0, 8, 19},
        {Add, range(1, 4), Copy, range(4, 6), 0, 5, 163},
        {Add, range(1, 4), Copy, {4}, 6, 8, 235},
        {Copy, {4}, Add, {1}, 0, 8, 247},
    };
    std::map<std::pair<Half, Half>, u8> opcodes;
    // The mode varies slowest and the second size fastest, and this order fixes the opcodes. Add 3
    // with copy 4 in mode 0 gets 163 + 2 * 3 = 169; a lone copy of size 0 in mode m gets 19 + 16 *
    // m. The lines together fill all 256 opcodes.
    for (const CodeLine& line : lines) {
        int index = line.firstIndex;
        for (int mode = line.firstMode; mode <= line.lastMode; mode++) {
            for (const u64 size1 : line.sizes1) {
                for (const u64 size2 : line.sizes2) {
                    const Half first = {line.type1, size1, line.type1 == Copy ? mode : 0};
                    const Half second = {line.type2, size2, line.type2 == Copy ? mode : 0};
                    opcodes[{first, second}] = static_cast<u8>(index++);
                }
            }
        }
    }
    return opcodes;
}

// Holds the segment and the target window in one text, so that a position in it is also the
// address used by copies. The address caches and known places start empty with the object and
// aren't reset, so each window needs a new encoder and a single call of encode.
class WindowEncoder {
public:
    WindowEncoder(const u8* segment, std::size_t segmentSize, const u8* target, std::size_t targetSize, std::mt19937& random)
        : m_text(segment, segment + segmentSize), m_segmentSize(segmentSize), m_random(random) {
        m_text.insert(m_text.end(), target, target + targetSize);
    }

    void encode(RawWindow& window, std::bitset<256>& opcodes) {
        std::vector<Half> halves;
        u64 here = m_segmentSize;
        for (const Instruction& instruction : findInstructions()) {
            Half half = {instruction.type, instruction.size, 0};
            const auto from = m_text.begin() + static_cast<std::ptrdiff_t>(here);
            if (half.type == Add) window.data.insert(window.data.end(), from, from + static_cast<std::ptrdiff_t>(half.size));
            if (half.type == Run) window.data.push_back(*from);
            // This needs the position before the instruction's own bytes, because mode 1 measures
            // the distance back from there. Only copies touch the address section.
            if (half.type == Copy) half.mode = putAddress(window.addresses, instruction.address, here);
            halves.push_back(half);
            here += half.size;
        }
        putInstructions(window.instructions, halves, opcodes);
    }

private:
    bool chance(unsigned percent) { return m_random() % 100 < percent; }

    static std::size_t hash(const u8* four) { return (four[0] * 2654435761u ^ four[1] * 40503u ^ four[2] * 9973u ^ four[3] * 613u) % 4096; }

    void remember(std::size_t place) {
        if (place + 4 > m_text.size()) return;
        u32& known = m_places[hash(&m_text[place])];
        // The first place with a given hash usually stays, and one in twenty later ones replaces
        // it, so that copies reach both far and near. Different bytes can share a slot, which is
        // why matchAt compares the bytes themselves.
        if (known == 0 || chance(5)) known = static_cast<u32>(place + 1);
    }

    u64 runAt(std::size_t here) const {
        std::size_t end = here;
        while (end < m_text.size() && m_text[end] == m_text[here]) end++;
        return end - here;
    }

    // A copy doesn't cross from the segment into the window.
    u64 matchAt(std::size_t here, std::size_t from) const {
        // A match that starts in the window may run past `here` and overlap its own output: after
        // "abc", a copy of 6 from 3 bytes back yields "abcabc".
        const std::size_t limit = std::min(m_text.size() - here, from < m_segmentSize ? m_segmentSize - from : m_text.size());
        u64 size = 0;
        while (size < limit && m_text[from + size] == m_text[here + size]) size++;
        return size;
    }

    Instruction next(std::size_t here) {
        const u64 run = runAt(here);
        // A run that is passed over may still become a copy or an add, so equal bytes appear in
        // each of the three forms.
        if (run >= 4 && chance(70)) return {Run, run, 0};
        // The hash below reads four bytes, so the last three positions can't look for a match.
        if (here + 4 > m_text.size()) return {Add, 1, 0};
        const u32 known = m_places[hash(&m_text[here])];
        const u64 match = known ? matchAt(here, known - 1) : 0;
        if (match < 4) return {Add, 1, 0};
        // Half of the copies take the full match. The others are cut to at most 4 to 18 bytes, the
        // sizes that have opcodes of their own.
        return {Copy, chance(50) ? match : std::min<u64>(match, 4 + m_random() % 15), known - 1};
    }

    std::vector<Instruction> findInstructions() {
        // The whole segment is known before the window starts, so even the first window byte can
        // be copied from it.
        for (std::size_t place = 0; place < m_segmentSize; place++) remember(place);
        std::vector<Instruction> all;
        for (std::size_t here = m_segmentSize; here < m_text.size();) {
            const Instruction found = next(here);
            // Single-byte adds grow into one instruction. Now and then they are left apart, so
            // that two adds can follow each other.
            const bool joins = found.type == Add && !all.empty() && all.back().type == Add && !chance(2);
            if (joins)
                all.back().size++;
            else
                all.push_back(found);
            // Positions are remembered only after the instruction is chosen. Otherwise next()
            // could find `here` itself and make a copy from its own address.
            for (const std::size_t end = here + found.size; here < end; here++) remember(here);
        }
        return all;
    }

    // Writes the address of a copy in one of the modes that can express this address, chosen at random. Returns the mode.
    int putAddress(ByteString& out, u64 address, u64 here) {
        std::vector<int> modes = {0, 1};
        for (int i = 0; i < 4; i++) {
            // The difference is written as an unsigned number, so a cached address above this one
            // can't be used.
            if (m_near[i] <= address) modes.push_back(2 + i);
        }
        // The twelve entries give this mode at least 12 of 18 chances when it fits. Address 300
        // lies in slot 300, so the mode is 6 + 300 / 256 = 7 and the byte written is 44.
        if (m_same[address % 768] == address) modes.insert(modes.end(), 12, 6 + static_cast<int>(address % 768 / 256));
        const int mode = modes[m_random() % modes.size()];
        if (mode == 0)
            PatchEncoder_PutInteger(out, address);
        else if (mode == 1)
            PatchEncoder_PutInteger(out, here - address);
        else if (mode < 6)
            PatchEncoder_PutInteger(out, address - m_near[mode - 2]);
        else
            out.push_back(static_cast<u8>(address % 256));
        // Both caches take in each copy's address, whichever mode expressed it. The four near
        // entries are replaced in turn, the oldest first.
        m_near[m_nextNear] = address;
        m_nextNear = (m_nextNear + 1) % 4;
        m_same[address % 768] = address;
        return mode;
    }

    void putInstructions(ByteString& out, const std::vector<Half>& halves, std::bitset<256>& used) {
        static const auto Opcodes = makeOpcodes();
        const auto put = [&](const Half& first, const Half& second) {
            const auto found = Opcodes.find({first, second});
            if (found == Opcodes.end()) return false;
            out.push_back(found->second);
            used.set(found->second);
            return true;
        };
        for (std::size_t i = 0; i < halves.size(); i++) {
            const Half& half = halves[i];
            // A pair is looked up before anything is written, so a failed attempt leaves no trace.
            // On success the second instruction is skipped, as its opcode is already out.
            if (i + 1 < halves.size() && chance(80) && put(half, halves[i + 1])) {
                i++;
            } else if (!chance(90) || !put(half, {})) {
                // This form exists for each type and mode, so the lookup can't fail. Runs always
                // end up here, and sometimes so do small sizes that have their own opcode. A copy
                // of 20 in mode 2 becomes opcode 51, then 20.
                put({half.type, 0, half.mode}, {});
                PatchEncoder_PutInteger(out, half.size);
            }
        }
    }

    ByteString m_text;
    std::size_t m_segmentSize;
    std::mt19937& m_random;
    std::array<u32, 4096> m_places = {};  // by hash of four bytes: a position in m_text plus 1; 0: none
    std::array<u64, 4> m_near = {};
    std::array<u64, 768> m_same = {};
    int m_nextNear = 0;
};

void compress(RawWindow& window, std::mt19937& random) {
    u8 bit = 1;
    for (ByteString* section : {&window.data, &window.instructions, &window.addresses}) {
        // Empty sections stay as they are, since HuffmanEncoder_Append needs at least one byte.
        // The bit moves on for skipped sections too: 1 is data, 2 instructions and 4 addresses.
        if (!section->empty() && random() % 4 != 0) {
            ByteString packed;
            PatchEncoder_PutInteger(packed, section->size());
            HuffmanEncoder_Append(packed, *section, random);
            *section = packed;
            window.deltaIndicator |= bit;
        }
        bit = static_cast<u8>(bit << 1);
    }
}

// Chooses a part of the source around the window's own position, as an encoder with a sliding window does.
void chooseSegment(RawWindow& window, const ByteString& source, std::size_t place, std::size_t windowSize, std::mt19937& random) {
    const std::size_t before = random() % (2 * windowSize + 64);
    // A target longer than the source can put the window beyond the source's end; the segment is
    // then empty and starts at source.size().
    const std::size_t first = std::min(place > before ? place - before : 0, source.size());
    window.indicator |= 1;
    window.copyOffset = first;
    window.copyLength = std::min<std::size_t>(source.size() - first, before + 2 * windowSize + random() % 64);
}

}  // namespace

// Writes base 128 with the highest digit first, where all bytes but the last have the top bit set.
// 300 = 2 * 128 + 44 becomes 130, 44, and 0 becomes a single byte 0.
void PatchEncoder_PutInteger(ByteString& out, u64 value) {
    ByteString digits = {static_cast<u8>(value % 128)};
    while (value /= 128) digits.push_back(static_cast<u8>(value % 128 + 128));
    out.insert(out.end(), digits.rbegin(), digits.rend());
}

u32 PatchEncoder_Checksum(const u8* bytes, std::size_t size) { return static_cast<u32>(adler32_z(1, bytes, size)); }

void PatchEncoder_PutWindow(ByteString& out, const RawWindow& window) {
    // The delta is built separately because its length is written in front of it.
    ByteString delta;
    PatchEncoder_PutInteger(delta, window.targetLength);
    delta.push_back(window.deltaIndicator);
    for (const ByteString* section : {&window.data, &window.instructions, &window.addresses}) PatchEncoder_PutInteger(delta, section->size());
    if (window.indicator & 4) {
        for (int shift = 24; shift >= 0; shift -= 8) delta.push_back(static_cast<u8>(window.checksum >> shift));
    }
    for (const ByteString* section : {&window.data, &window.instructions, &window.addresses}) delta.insert(delta.end(), section->begin(), section->end());

    out.push_back(window.indicator);
    // With both bits set, neither length nor offset is written; tests use this combination as a
    // damaged window.
    if ((window.indicator & 3) == 1 || (window.indicator & 3) == 2) {
        PatchEncoder_PutInteger(out, window.copyLength);
        PatchEncoder_PutInteger(out, window.copyOffset);
    }
    PatchEncoder_PutInteger(out, delta.size() + static_cast<u64>(window.deltaLengthError));
    out.insert(out.end(), delta.begin(), delta.end());
}

// The window size must not be 0, or the loop wouldn't advance. The last window may be shorter, and
// an empty target gives a patch with a header and no windows. The same generator serves all steps,
// so the patch depends on its state at the call.
ByteString PatchEncoder_Make(const ByteString& source, const ByteString& target, const PatchOptions& options, std::mt19937& random, std::bitset<256>& opcodes) {
    ByteString patch = {0xD6, 0xC3, 0xC4, 0, static_cast<u8>((options.huffman ? 1 : 0) | (options.appHeader ? 4 : 0))};
    if (options.huffman) patch.push_back(1);
    if (options.appHeader) {
        PatchEncoder_PutInteger(patch, options.appHeader->size());
        patch.insert(patch.end(), options.appHeader->begin(), options.appHeader->end());
    }
    for (std::size_t place = 0; place < target.size(); place += options.windowSize) {
        RawWindow window;
        window.targetLength = std::min(options.windowSize, target.size() - place);
        if (options.fromSource) chooseSegment(window, source, place, window.targetLength, random);
        if (options.checksums) {
            window.indicator |= 4;
            window.checksum = PatchEncoder_Checksum(&target[place], window.targetLength);
        }
        // Pointer arithmetic is used for the source because the offset may equal its size, where
        // indexing would be out of range. This comes after chooseSegment, which sets offset and
        // length, and before compress, which replaces the sections.
        WindowEncoder(source.data() + window.copyOffset, window.copyLength, &target[place], window.targetLength, random).encode(window, opcodes);
        if (options.huffman) compress(window, random);
        PatchEncoder_PutWindow(patch, window);
    }
    return patch;
}
