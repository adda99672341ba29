/*
 * Darkens one level in a copy of the raw disc image and returns the difference from the original
 * as a patch. `darken` finds the level through the archive's layout, changes the vertex colours in
 * memory and writes the bytes back to the same sectors. The level keeps its size, so the layout
 * stays valid.
 */
#include "tests/support/night_patch.h"

#include "core/ids/archive.h"
#include "game/engine/formats/level_format.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"
#include "tracks/import/disc_layout.h"

static void darken(ByteString& image, int entry) {
    constexpr std::size_t RawBytes = DiscReader::RawBytes, UserBytes = DiscReader::UserBytes;
    DiscSectors disc(TestDisc_Image());
    const DiscLayout layout = DiscLayout_Read(disc);
    const ArchiveSpan place = layout.entries[std::size_t(entry)];
    ByteString level = disc.readData(layout.archive.sector + place.sector, place.size);
    // Offsets in the level count from behind its first four bytes.
    u8* const payload = level.data() + 4;
    const u32 meshAt = Reader_Get<u32>(level, 4 + offsetof(LevelHeader, mesh));
    const u32 vertices = Reader_Get<u32>(level, 4 + meshAt + offsetof(LevelMesh, vertices));
    for (u32 i = 0; i < Reader_Get<u32>(level, 4 + meshAt + offsetof(LevelMesh, vertexCount)); ++i) {
        u8* const vertex = payload + vertices + i * sizeof(LevelVertex);
        // Divides every byte from `colour` to the end of the vertex by 3, so 120 becomes 40.
        for (std::size_t colour = offsetof(LevelVertex, colour); colour < sizeof(LevelVertex); ++colour) vertex[colour] /= 3;
    }
    // A raw sector has other bytes around its data, so the level is copied in pieces of
    // `UserBytes`. The last piece may be shorter.
    for (std::size_t at = 0; at < level.size(); at += UserBytes)
        std::copy_n(&level[at], std::min(UserBytes, level.size() - at),
                    &image[(layout.archive.sector + place.sector + at / UserBytes) * RawBytes + DiscReader::UserAt]);
}

ByteString NightPatch_Make() {
    const ByteString disc = Reader_File(TestDisc_Image());
    ByteString patched = disc;
    // The level's data is the entry after its images, hence the + 1.
    darken(patched, ids::Archive::level(1) + 1);
    return DiscPatch_Between(disc, patched);
}
