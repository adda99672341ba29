// Tests the recognition of level and texture files, and the decoding of pointer maps.
#include "core/refusal.h"
#include "tests/tracks/import/small_disc.h"
#include "tests/tracks/small_level.h"
#include "tracks/import/level_shape.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <gtest/gtest.h>

// The file's first word is the map's offset, counted from the payload behind that word. The map
// thus starts at Size + 4, and slot s is found at 4 + s.
static constexpr u32 Limit = 16 << 20, Map = SmallLevel::Size + 4;

static std::string refusalOf(ByteString file, u32 limit = Limit) {
    const ByteString before = file;
    std::string refusal;
    Refusal_Catch(&refusal, [&] {
        LevPointerMap_Decode(file, limit);
        return true;
    });
    // A refused file must be left as it was, without a half-decoded map.
    EXPECT_TRUE(refusal.empty() || file == before) << refusal;
    return refusal;
}

TEST(LevelShape, CompactMapBecomesThePlainOne) {
    SmallLevel level;
    // A compact map stores each slot as its distance from the one before, so decoding yields
    // rising slots. Unsorted links would give a plain file that differs in order.
    std::ranges::sort(level.links);
    const ByteString plain = level.file();
    ByteString file = SmallDisc_Compact(plain);
    EXPECT_TRUE(Lev_IsLevelFile(file));
    EXPECT_EQ(Lev_PlainLength(file), 0u);
    LevPointerMap_Decode(file, Limit);
    EXPECT_EQ(file, plain);
    LevPointerMap_Decode(file, Limit);  // a plain map stays unchanged
    EXPECT_EQ(file, plain);
    file.resize(file.size() + 100);
    // With bytes after its end, a plain file still gives its own length; the compact one above
    // gives 0.
    EXPECT_EQ(Lev_PlainLength(file), plain.size());
}

TEST(LevelShape, DamagedMapsAreRefused) {
    const ByteString whole = SmallDisc_Compact(SmallLevel().file());
    const auto with = [&](std::size_t at, u32 value, std::size_t size = 4) {
        ByteString file = whole;
        std::memcpy(&file[at], &value, size);
        return file;
    };
    // The top bit of `kind` marks a compact map, and the other bits hold the map's plain size, 4
    // bytes for each pointer. The deltas follow from Map + 4, two bytes each.
    const u32 kind = Lev_WordAt(whole, Map), count = (kind & 0x7FFFFFFF) / 4, firstSlot = whole[Map + 4];
    const auto without = [&](std::size_t bytes) { return ByteString(whole.begin(), whole.end() - std::ptrdiff_t(bytes)); };
    ByteString longer = whole, escaped = without(2);
    longer.push_back(0);
    escaped.insert(escaped.end(), {0xFF, 0xFF, 8});
    // Each case spoils one thing in a good file. A second delta of 0 names the first slot again,
    // and a first delta of 2 is no multiple of 4. The mark 0xFFFF announces a longer delta, of
    // which `escaped` has just one byte. One pointer too few in the count leaves a delta over,
    // which is refused like a byte too many.
    const struct {
        const char* refusal;
        ByteString file;
    } cases[] = {
        {"truncated map header", ByteString(7)},
        {"invalid map offset", with(0, 396)},
        {"truncated map header", with(0, 1 << 20)},
        {"unknown map encoding", with(Map, 0x20000000)},
        {"unaligned map byte count", with(Map, kind + 2)},
        {"count exceeds payload capacity", with(Map, 0x80000000 + SmallLevel::Size + 4)},
        {"truncated delta stream", without(1)},
        {"truncated escaped delta", escaped},
        {"trailing bytes or count mismatch", longer},
        {"trailing bytes or count mismatch", with(Map, 0x80000000 + 4 * (count - 1))},
        {"duplicate pointer slot", with(Map + 6, 0, 2)},
        {"unaligned pointer slot", with(Map + 4, 2, 2)},
        {"pointer slot overlaps map or exceeds payload", with(Map + 4, SmallLevel::Size, 2)},
        {"absolute pointer target", with(4 + firstSlot, 0x10000000)},
        {"pointer target outside payload", with(4 + firstSlot, SmallLevel::Size)},
    };
    for (const auto& c : cases) EXPECT_EQ(refusalOf(c.file), c.refusal);
    // Both sizes are held to the limit. A limit of exactly the compact size lets the input
    // through, but the plain map takes four bytes for each pointer instead of two and no longer
    // fits.
    EXPECT_EQ(refusalOf(whole, u32(whole.size() - 1)), "input exceeds LEV limit");
    EXPECT_EQ(refusalOf(whole, u32(whole.size())), "output exceeds LEV limit");
}

TEST(LevelShape, TexturesAreMeasured) {
    const ByteString image = SmallVrm_Image(0, 0, 4, 3);
    ByteString list = SmallVrm_List({image, image}), more = list;
    EXPECT_EQ(Vrm_MeasureLength(image), image.size());
    // Bytes after the textures don't count towards the length. A length of 0 means that the file
    // isn't taken for textures, as with an empty list, an image without width or a list of 64
    // images.
    more.resize(more.size() + 50);
    EXPECT_EQ(Vrm_MeasureLength(more), list.size());
    list.pop_back();
    EXPECT_EQ(Vrm_MeasureLength(list), 0u);  // the end of the list is missing
    EXPECT_EQ(Vrm_MeasureLength(SmallVrm_List({})), 0u);
    EXPECT_EQ(Vrm_MeasureLength(SmallVrm_Image(0, 0, 0, 3)), 0u);
    EXPECT_EQ(Vrm_MeasureLength(SmallVrm_List(std::vector(64, image))), 0u);
}
