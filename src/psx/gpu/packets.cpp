/*
 * Walks linked lists of GPU packets and turns their commands into batch vertices, changes of state
 * or operations on video memory. For each packet `decodePacket` sends the first command to
 * `ParsePrimitive` and the later ones to `ParseTaglessPrimitive`, until the length in the tag is
 * used up. Texture, outline and label commands leave their settings in `g_packet` for the
 * primitives that follow. Commands that change video memory first draw the waiting splits, which
 * keeps the order of the packets. Links are followed through the bridge's table, and damaged
 * lengths, links and circles end the walk with a message.
 */
#include "psx/gpu/packets.h"

#include "core/log.h"
#include "core/perf.h"
#include "psx/console_ptr.h"
#include "psx/gpu/draw_splits.h"
#include "psx/gpu/gpu_state.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gpu/packet_words.h"
#include "renderer/vram.h"

#include <algorithm>
#include <iterator>

namespace {
// In words behind the tag. It also limits how far a packet in unregistered memory is read.
constexpr u32 LongestPacket = 32;
constexpr char Walk[] = "ParsePrimitivesLinkedList";

// Collects what the error messages print. It reads through `Packet_ReadWord`, so it also works for
// null and damaged pointers.
struct Described {
    char region[64];
    u32 word[4];
    explicit Described(const u32* packet) {
        Gpu_RegionName(region, packet);
        for (int i = 0; i < 4; ++i) word[i] = Packet_ReadWord(packet, i);
    }
};

// The lower half is x or width, the upper half y or height: 00F00140 is x 320, y 240.
VramRect rectOf(u32 xy, u32 size) { return {i16(xy), i16(xy >> 16), i16(size), i16(size >> 16)}; }

int moveInVram(const PacketWords& packet) {
    if (!packet.has(5)) return 0;
    const u32* const word = packet.tag + 1;
    // Earlier primitives may draw into the source or use texels at the destination, so they have
    // to be drawn before the move.
    DrawPendingSplits(0);
    const VramRect from = rectOf(word[2], word[4]);
    Vram_WriteRect(nullptr, from.x, from.y, from.width, from.height, i16(word[3]), i16(word[3] >> 16));
    return 5;
}

int fillVram(const PacketWords& packet) {
    if (!packet.has(3)) return 0;
    const u32* const word = packet.tag + 1;
    DrawPendingSplits(0);
    Vram_FillRect(rectOf(word[1], word[2]), u8(word[0]), u8(word[0] >> 8), u8(word[0] >> 16));
    return 3;
}

int loadImage(const PacketWords& packet) {
    const u32 words = packet.tag[0] >> 24;
    if (words < 3 || !packet.has(words)) return 0;
    VramRect rect = rectOf(packet.tag[2], packet.tag[3]);
    // Three words hold command, place and size, and each further word holds two pixels. A length
    // of 11 leaves 16 pixels, so a picture 8 wide is cut to 2 rows and nothing behind the packet
    // is read.
    const i32 pixels = i32(words - 3) * 2;
    if (rect.width > 0) rect.height = i16(std::min<i32>(rect.height, pixels / rect.width));
    DrawPendingSplits(0);  // Waiting primitives may use texels that this image replaces.
    if (!rect.empty()) Vram_LoadImage(rect, reinterpret_cast<const u16*>(packet.tag + 4));
    return int(words);
}

int overrideTexture(const PacketWords& packet) {
    if (!packet.has(2)) return 0;
    const u32 size = packet.tag[2];
    // The texture's number has 24 bits, and width and height have 12 each: 01000080 is 128 x 256.
    // Number 0 ends the replacement.
    g_packet.texture = {packet.tag[1] & 0xFFFFFF, i16(size & 0xFFF), i16(size >> 16 & 0xFFF)};
    return 2;
}

// An address below `ConsoleBase` wraps to a large number, so one comparison covers both ends.
bool isTextAddress(u32 raw) { return raw - ConsoleBase < ConsoleSize; }

// A damaged packet may point anywhere, so the address sanitizer must not check this.
[[gnu::no_sanitize_address]] void copyText(char (&out)[32], u32 raw) {
    const volatile char* const text = static_cast<const volatile char*>(console_ptr::decode(raw));
    u32 length = 0;
    // Stops at the text's end, after 31 characters or at the end of console memory. The address is
    // tested before the character is read.
    while (length < sizeof out - 1 && isTextAddress(raw + length) && text[length]) {
        out[length] = text[length];
        ++length;
    }
    out[length] = 0;
}

// Splits keep the pointer, so the text is copied out of the packet's memory into a table that
// outlives it. The 64 entries are reused in turn: the 65th new address overwrites the first text,
// and an older pointer to that entry then shows the new one.
const char* labelAt(u32 raw) {
    static struct {
        u32 raw;
        char text[32];
    } labels[64];
    static u32 next;
    if (!isTextAddress(raw)) return nullptr;
    for (const auto& label : labels)
        if (label.raw == raw) return label.text;
    auto& label = labels[next++ % std::size(labels)];
    label.raw = raw;
    copyText(label.text, raw);
    return label.text;
}

int setLabel(const PacketWords& packet) {
    if (!packet.has(2)) return 0;
    // An address outside console memory gives null, which leaves the following splits without a
    // name.
    g_packet.label = labelAt(packet.tag[2]);
    return 2;
}

int setOutlines(const PacketWords& packet) {
    // This command is a single word, and `ParsePrimitive` has already checked that one can be
    // read.
    g_packet.outlines = packet.tag[1] & 1;
    return 1;
}

int skipNothing(const PacketWords& packet) {
    const u32 tag = packet.tag[0], word = packet.tag[1];
    // An empty tag before an empty word gives 0, which `ParsePrimitive` passes on without a
    // message because the command is 0.
    if (word == 0 && tag == 0) return 0;
    // Two zero words under a tag that counts two are skipped as 2; other packets with command 0
    // count as 3.
    return word == 0 && tag >> 24 == 2 && packet.has(2) && packet.tag[2] == 0 ? 2 : 3;
}

int decode(const PacketWords& packet) {
    const u32 code = packet.tag[1] >> 24;
    // Polygons, lines, rectangles and settings fill whole groups of sixteen commands, so the upper
    // four bits select them. The other commands are matched exactly.
    switch (code >> 4) {
    case 2:
    case 3: return Packet_Polygon(packet);
    case 4:
    case 5: return Packet_Line(packet);
    case 6:
    case 7: return Packet_Rectangle(packet);
    case 0xE: return Packet_Environment(packet);
    }
    switch (code) {
    case 0x00: return skipNothing(packet);
    case 0x01: return moveInVram(packet);
    case 0x02: return fillVram(packet);
    case 0xA0: return loadImage(packet);
    case 0xB1: return overrideTexture(packet);
    case 0xB2: return setLabel(packet);
    case 0xB3: return setOutlines(packet);
    }
    return 0;
}

// Vertices are written before the limit is checked, into the spare room behind it. With two places
// left, a primitive of six vertices reaches four places into that room, and all six are taken
// back. A batch that is exactly full stays as it is.
void dropOverflow(i32 firstVertex) {
    if (g_batch.vertexCount <= kMaxBatchVertices) return;
    ++g_batch.droppedPrimitives;
    g_batch.droppedVertices += g_batch.vertexCount - firstVertex;
    g_batch.vertexCount = firstVertex;
}

void reportLength(const u32* packet, std::ptrdiff_t difference) {
    const Described d(packet);
    NativeLog_PrintError(
        "[VEK GPU] [%s] - did not output valid primitive or ptag length is not valid (diff=%d packet=%p region=%s words=%08x %08x %08x %08x)\n", Walk,
        int(difference * 4), static_cast<const void*>(packet), d.region, d.word[0], d.word[1], d.word[2], d.word[3]);
}

void decodePacket(const u32* packet, const u32* readEnd) {
    const u32* const end = packet + 1 + (*packet >> 24);
    g_packet.place = Packet_Classify(packet);
    // `at` stays on the word before the next command, so each later command looks like a packet
    // with a tag. For a tag that counts 5, a flat triangle of 4 words moves `at` to word 4, a
    // setting at word 5 moves it to 5, and `at + 1` then equals `end`.
    const u32* at = packet + ParsePrimitive({packet, readEnd});
    while (at + 1 < end && at + 1 < readEnd) at += ParseTaglessPrimitive({at, readEnd});
    if (at + 1 != end) reportLength(packet, end - (at + 1));
    Split_Close();
}

bool startsList(const u32* packet, bool registered) {
    // Only a list's first packet may lie outside registered memory, and only if its link ends the
    // list.
    if (registered || Ot_IsEndMarker(*packet)) return true;
    const Described d(packet);
    NativeLog_PrintError("[VEK GPU] [%s] - unregistered linked DrawOTag packet: packet=%p region=%s addr=%06x len=%d code=%02x words=%08x %08x %08x %08x\n",
                         Walk, static_cast<const void*>(packet), d.region, *packet & OtEnd, int(*packet >> 24), d.word[1] >> 24, d.word[0], d.word[1],
                         d.word[2], d.word[3]);
    return false;
}

bool hasValidLength(const u32* packet) {
    const u32 length = *packet >> 24;
    if (length <= LongestPacket) return true;
    const Described d(packet);
    NativeLog_PrintError("[VEK GPU] [%s] - got invalid tag length %d, code %d packet=%p region=%s words=%08x %08x %08x %08x\n", Walk, int(length),
                         int(d.word[1] >> 24), static_cast<const void*>(packet), d.region, d.word[0], d.word[1], d.word[2], d.word[3]);
    return false;
}

const u32* followLink(const u32* packet) {
    const u32* const next = static_cast<const u32*>(PsxBridge_HostPointerForToken(*packet));
    // The next tag is read as soon as this returns, so its address has to be aligned with four
    // readable bytes. A link without a region gives null and fails here too.
    if (next && reinterpret_cast<std::uintptr_t>(next) % 4 == 0 && PsxBridge_RangeIsRegistered(next, 4)) return next;
    const Described d(packet), n(next);
    NativeLog_PrintError("[VEK GPU] [%s] - invalid OT link: packet=%p region=%s addr=%06x next=%p nextRegion=%s len=%d code=%02x words=%08x %08x %08x %08x\n",
                         Walk, static_cast<const void*>(packet), d.region, *packet & OtEnd, static_cast<const void*>(next), n.region, int(*packet >> 24),
                         d.word[1] >> 24, d.word[0], d.word[1], d.word[2], d.word[3]);
    return nullptr;
}

// Finds lists that a damaged link has made endless. Now and then a packet is marked, and a list that returns to the marked packet is a circle.
class LoopGuard {
public:
    // Marks fall on steps 1, 2, 4, 8 and so on, so the gap outgrows the circle without a table of
    // visited packets. For a circle A, B, C, step 4 marks A, and its return at step 7 is found.
    bool closes(const u32* packet) {
        if (packet == m_marked) return true;
        if (++m_steps == m_nextMark) {
            m_marked = packet;
            m_nextMark *= 2;
        }
        return false;
    }

private:
    const u32* m_marked = nullptr;
    u32 m_steps = 0, m_nextMark = 1;
};

const u32* readableEnd(const u32* packet) {
    const PsxBridgeRegion* const region = PsxBridge_FindRegion(packet);
    if (!region) return packet + 1 + std::min(*packet >> 24, LongestPacket);  // no buffer has the packet, so only the words that its tag counts are read
    // The division drops an incomplete last word, so a region with 18 bytes left gives 4 readable
    // words.
    return packet + (region->end - reinterpret_cast<std::uintptr_t>(packet)) / 4;
}

void walkList(const u32* packet) {
    if (!startsList(packet, PsxBridge_IsRegistered(packet))) return;
    LoopGuard guard;
    while (hasValidLength(packet)) {
        // A length of 0 makes the packet a mere link. The end marker is tested after decoding,
        // because the last packet may hold commands too.
        if (*packet >> 24) decodePacket(packet, readableEnd(packet));
        if (Ot_IsEndMarker(*packet)) return;
        packet = followLink(packet);
        if (!packet) return;
        if (!guard.closes(packet)) continue;
        NativeLog_PrintError("[VEK GPU] [%s] - the ordering table runs in a circle: packet=%p\n", Walk, static_cast<const void*>(packet));
        return;
    }
}
}  // namespace

int ParsePrimitive(const PacketWords& packet) {
    if (!packet.has(1)) return 0;
    // Remembered so that `dropOverflow` can take back just what this command adds.
    const i32 firstVertex = g_batch.vertexCount;
    const int used = decode(packet);
    dropOverflow(firstVertex);
    const u32 code = packet.tag[1] >> 24;
    // Command 0 may use no words without being an error.
    if (used || !code) return used;
    if (g_batch.vertexCount == kMaxBatchVertices)
        ++g_batch.droppedPrimitives;  // One message reports the dropped primitives later.
    else
        NativeLog_PrintError("[VEK GPU] [%s] - Unhandled zero length %0x primitive\n", "ParsePrimitive", code & 0xF0);
    return 0;
}

int ParseTaglessPrimitive(const PacketWords& packet) {
    const u32 word = packet.tag[1], code = word >> 24;
    // Zero words between commands are passed over one at a time.
    if (!word) return 1;
    // Settings are applied word by word here, because `Packet_Environment` takes its count from
    // the tag, and the word before a later command belongs to the previous one.
    if (code >= 0xE1 && code <= 0xE6) {
        Packet_EnvironmentWord(word);
        return 1;
    }
    if (const int used = ParsePrimitive(packet)) return used;
    NativeLog_PrintError("[VEK GPU] [%s] - Unhandled tagless primitive %08x\n", "ParseTaglessPrimitive", word);
    // Going on by one word tries the next word as a command, so the walk can find its way again
    // behind unknown data.
    return 1;
}

void ParsePrimitivesLinkedList(const u32* packet, int single) {
    const PerfSection section(PerfSlot::DrawOtagParse);
    g_packet.place = {};
    // `single` is also the stencil value. If it isn't 0, only the packet's first command is
    // decoded and its link isn't followed.
    g_packet.stencil = single;
    if (single) {
        ParsePrimitive({packet, readableEnd(packet)});
        Split_Close();
    } else {
        walkList(packet);
    }
    // The stencil value ends with this call, while texture, outlines and label carry over into the
    // next list.
    g_packet.stencil = 0;
}
