/*
 * Recognizes level and texture files by their structure, measures them without the bytes that
 * follow, and unpacks compact pointer maps. A level file is a word with the payload's size, the
 * payload, a word about the pointer map, and the map. The functions that test or measure return
 * false or 0 for unsuitable data, while decoding throws a Refusal with the reason.
 * `Lev_HasPayload` has to succeed before the map's word may be read.
 */
#include "tracks/import/level_shape.h"

#include "core/refusal.h"
#include "game/engine/formats/icon_format.h"

#include <cstring>

// Values for the word before the pointer map. In a plain map, this word is the map's size, and the bits of `Unaligned` and `NotPlain` are 0. From `FirstOther`
// on, the map is of another kind; from `CompactMap` on, it is compact.
static constexpr u32 Unaligned = 3, NotPlain = 0xE0000000, FirstOther = 0x20000000, CompactMap = 0x80000000;

// Copies the bytes because `at` may be unaligned in memory. It checks no bounds: the caller must
// know that four bytes are there.
u32 Lev_WordAt(Bytes file, u64 at) {
    u32 word;
    std::memcpy(&word, file.data() + at, sizeof word);
    return word;
}

static bool isPayloadSize(u32 size) { return size % 4 == 0 && size >= SmallestLevPayload; }

bool Lev_HasPayload(Bytes file) {
    if (file.size() < 8) return false;
    const u32 payload = Lev_WordAt(file, 0);
    // The 8 bytes are the words before and after the payload. Adding in 64 bits keeps a huge
    // payload size from wrapping around to a small sum.
    return isPayloadSize(payload) && file.size() >= u64(payload) + 8;
}

bool Lev_HeaderLooksValid(Bytes file, u32 payload) {
    // offsets of `mesh`, `instanceCount` and `instances` of LevelHeader in the level file
    constexpr u32 FirstTable = 4, InstanceCount = 4 + 12, Instances = 4 + 16;
    constexpr u32 MostInstances = 65536, InstanceBytes = 64, LeastBytes = 16;
    if (!isPayloadSize(payload)) return false;
    const u32 table = Lev_WordAt(file, FirstTable), count = Lev_WordAt(file, InstanceCount), instances = Lev_WordAt(file, Instances);
    const bool arePlaces = table >= SmallestLevPayload && table % 4 == 0 && instances >= SmallestLevPayload && instances % 4 == 0;
    // The sum is 64 bits wide, so an instance offset near the top of the 32-bit range can't wrap
    // around and pass as inside the payload.
    return arePlaces && u64(table) + LeastBytes <= payload && count >= 1 && count <= MostInstances && instances + u64(count) * InstanceBytes <= payload;
}

// Gives the length of a level with a plain map, or 0. A payload of 100000 bytes and a map of 40
// give 100048; a longer file has other bytes behind the level.
u64 Lev_PlainLength(Bytes file) {
    if (file.size() < SmallestLevFile || !Lev_HasPayload(file)) return 0;
    const u32 payload = Lev_WordAt(file, 0), map = Lev_WordAt(file, payload + 4ull);
    const u64 length = u64(payload) + 8 + map;
    return (map & (NotPlain | Unaligned)) == 0 && length <= file.size() ? length : 0;
}

// Also true for map words from 0x20000000 up to 0x7FFFFFFF, which aren't compact; `pointerCount`
// refuses those when decoding.
bool LevPointerMap_IsCompact(Bytes file) { return Lev_WordAt(file, Lev_WordAt(file, 0) + 4ull) >= FirstOther; }

bool Lev_IsLevelFile(Bytes file) {
    if (Lev_PlainLength(file)) return true;
    return file.size() >= SmallestLevFile && Lev_HasPayload(file) && LevPointerMap_IsCompact(file) && Lev_HeaderLooksValid(file, Lev_WordAt(file, 0));
}

// Walks the images, each a size word and its data, up to the size 0 that ends the list. With one
// image of 100 bytes, `at` goes from 4 to 8, 108 and 112, and 112 is the length. Without an image
// or an end mark the result is 0.
static u64 listLength(Bytes bytes) {
    constexpr int MostImages = 63;
    u64 at = 4;
    for (int images = 0; images <= MostImages && at + 4 <= bytes.size(); ++images) {
        const u32 size = Lev_WordAt(bytes, at);
        at += 4;
        if (size == 0) return images ? at : 0;
        at += size;
    }
    return 0;
}

u32 Vrm_MeasureLength(Bytes bytes) {
    if (bytes.size() < sizeof(VramImage)) return 0;
    if (Lev_WordAt(bytes, 0) == VramImageList) return u32(listLength(bytes));
    VramImage image;
    std::memcpy(&image, bytes.data(), sizeof image);
    // Each pixel takes two bytes. An image without pixels, or one that is cut short, gives 0.
    const u64 pixels = u64(image.width) * image.height, length = sizeof image + 2 * pixels;
    return pixels && length <= bytes.size() ? u32(length) : 0;
}

// The compact map has the distance of each pointer from the pointer before: two bytes, or 0xFFFF and four bytes.

namespace {
// Reads the distances one by one. The bytes 08 00 give 8, and FF FF 00 00 01 00 give 0x10000. A
// distance of exactly 0xFFFF needs the long form too.
class Deltas {
public:
    explicit Deltas(Bytes stream) : m_rest(stream) {}
    bool isEmpty() const { return m_rest.empty(); }
    u32 next() {
        constexpr u16 Escape = 0xFFFF;
        const u16 small = take<u16>("truncated delta stream");
        return small == Escape ? take<u32>("truncated escaped delta") : small;
    }

private:
    template <class T> T take(const char* refusal) {
        Refuse_If(m_rest.size() < sizeof(T), refusal);
        T value;
        std::memcpy(&value, m_rest.data(), sizeof value);
        m_rest = m_rest.subspan(sizeof value);
        return value;
    }
    Bytes m_rest;
};
}  // namespace

// `slot` counts from the start of the payload, so its word is at `slot + 4` in the file. The range
// checks must come before that word is read.
static void checkPointer(Bytes file, u64 slot) {
    constexpr u32 FirstAbsolute = 0x10000000;
    const u32 payload = Lev_WordAt(file, 0);
    Refuse_If(slot > 0xFFFFFFFF, "cumulative slot overflow");
    Refuse_If(slot % 4 != 0, "unaligned pointer slot");
    Refuse_If(slot > payload - 4, "pointer slot overlaps map or exceeds payload");
    const u32 target = Lev_WordAt(file, slot + 4);
    Refuse_If(target >= FirstAbsolute, "absolute pointer target");
    Refuse_If(target >= payload, "pointer target outside payload");
}

static void append(std::vector<u8>& file, u32 word) {
    const u8* const bytes = reinterpret_cast<const u8*>(&word);
    file.insert(file.end(), bytes, bytes + sizeof word);
}

// The map's word is 0x80000000 plus four bytes per pointer: 0x80000028 means 40 / 4 = 10 pointers.
// The count is checked before the caller reserves memory for it.
static u32 pointerCount(Bytes file, u32 limit) {
    const u32 payload = Lev_WordAt(file, 0), map = Lev_WordAt(file, payload + 4ull);
    Refuse_If(map < CompactMap, "unknown map encoding");
    Refuse_If(map % 4 != 0, "unaligned map byte count");
    const u32 count = (map - CompactMap) / 4;
    Refuse_If(count > payload / 4, "count exceeds payload capacity");
    Refuse_If(u64(payload) + 8 + 4ull * count > limit, "output exceeds LEV limit");
    // Every distance takes at least two bytes. The subtraction can't wrap around, because
    // `Lev_HasPayload` was checked before.
    Refuse_If(file.size() - payload - 8 < 2ull * count, "truncated delta stream");
    return count;
}

// Replaces the compact map with a plain list of slots. The result is built separately, so `file`
// is unchanged if a check throws; a map that isn't compact by `LevPointerMap_IsCompact` is left as
// it is.
void LevPointerMap_Decode(std::vector<u8>& file, u32 limit) {
    Refuse_If(file.size() > limit, "input exceeds LEV limit");
    Refuse_If(file.size() < 8, "truncated map header");
    const u32 payload = Lev_WordAt(file, 0);
    Refuse_If(!isPayloadSize(payload), "invalid map offset");
    Refuse_If(!Lev_HasPayload(file), "truncated map header");
    if (!LevPointerMap_IsCompact(file)) return;

    const u32 count = pointerCount(file, limit);
    std::vector<u8> plain;
    plain.reserve(payload + 8ull + 4ull * count);
    plain.assign(file.begin(), file.begin() + payload + 4);
    append(plain, 4 * count);
    Deltas deltas(Bytes(file).subspan(payload + 8ull));
    u64 slot = 0;
    for (u32 i = 0; i < count; ++i) {
        const u32 delta = deltas.next();
        // Only the first distance may be 0, as the first word of the payload can be a pointer. The
        // distances 0, 8 and 12 give the slots 0, 8 and 20, so slots always ascend.
        Refuse_If(delta == 0 && i > 0, "duplicate pointer slot");
        slot += delta;
        checkPointer(file, slot);
        append(plain, u32(slot));
    }
    // The stream must end with the last pointer, so a compact level with other bytes behind it is
    // refused.
    Refuse_If(!deltas.isEmpty(), "trailing bytes or count mismatch");
    file = std::move(plain);
}
