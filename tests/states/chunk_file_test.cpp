/*
 * Writes chunk files, reads them back and damages them, to pin down their layout and what the
 * readers refuse. One test reads the index from the disk while the writer still has the file open;
 * the other changes and shortens a small file at each of its bytes. The layout they expect is a
 * head of 32 bytes, then for each chunk another head of 32 bytes and the data, without padding.
 */
#include "states/chunk_file.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

static std::vector<u8> payload(std::size_t size, u8 seed) {
    std::vector<u8> data(size);
    for (std::size_t i = 0; i < size; ++i) data[i] = static_cast<u8>(i * 7 + seed);
    return data;
}

TEST(ChunkFile, WholeAfterEveryChunk) {
    const WorkFolder folder;
    const auto first = payload(10000, 1), second = payload(3, 2);
    std::vector<ChunkInfo> chunks;
    ChunkFileWriter writer;
    ASSERT_TRUE(writer.create("a"));
    EXPECT_EQ(folder.read("a").size(), 32u);
    EXPECT_TRUE(ChunkFile_ReadIndex("a", chunks, 9) && chunks.empty());
    ASSERT_TRUE(writer.append(first, 0x31, 7));
    ChunkInfo info;
    ASSERT_TRUE(writer.append(second, 0x32, 8, &info));
    // An empty chunk is refused and leaves no trace: the index read next still has two entries.
    EXPECT_FALSE(writer.append({}, 0x33, 9));
    ASSERT_TRUE(ChunkFile_ReadIndex("a", chunks, 2));  // works although the file is still open
    ASSERT_EQ(chunks.size(), 2u);
    EXPECT_EQ(chunks[1].offset, 32u + 32 + 10000 + 32);
    EXPECT_EQ(chunks[1].hash, info.hash);
    // The last argument is the most chunks the caller will take. Two chunks against a limit of 1
    // make the read fail; the list is not just cut short.
    EXPECT_FALSE(ChunkFile_ReadIndex("a", chunks, 1));
    EXPECT_TRUE(writer.close() && writer.close());

    std::vector<u8> read(3);
    EXPECT_TRUE(ChunkFile_ReadChunk("a", 0x32, read));
    EXPECT_EQ(read, second);
    EXPECT_FALSE(ChunkFile_ReadChunk("a", 0x31, read));  // this chunk is longer than `read`
    EXPECT_FALSE(ChunkFile_ReadChunk("a", 0x33, read));
    EXPECT_FALSE(ChunkFile_ReadFile("a", read));
}

TEST(ChunkFile, DamageIsRefused) {
    const WorkFolder folder;
    const std::string abc = "abc";
    std::vector<u8> read(3);
    ChunkInfo info;
    std::vector<ChunkInfo> chunks;
    ASSERT_TRUE(ChunkFile_WriteSingle("good", Bytes_Of(abc), 5, 6));
    ASSERT_TRUE(ChunkFile_ReadFile("good", read, &info));
    EXPECT_EQ(info.hash, 0x1A47E90Bu);
    EXPECT_EQ(info.offset, 64u);
    const std::string good = folder.read("good");
    EXPECT_TRUE(good.starts_with("VKST"));
    for (std::size_t at = 0; at < good.size(); ++at) {  // changes are noticed, except in reserved bytes and in the chunk's tag and value
        const bool isFree = (at >= 20 && at < 32) || (at >= 52 && at < 64) || (at >= 32 && at < 40);
        std::string bad = good;
        bad[at] = static_cast<char>(bad[at] ^ 0x41);
        folder.write("bad", bad);
        EXPECT_EQ(ChunkFile_ReadFile("bad", read), isFree) << at;
        // Cuts the file of 32 + 32 + 3 = 67 bytes to each length from 0 to 66. At 32 only the
        // file's head is left. The readers refuse it, although a new file of 32 bytes without
        // chunks has a valid index, so the head itself must tell that something follows.
        folder.write("bad", good.substr(0, at));
        EXPECT_FALSE(ChunkFile_ReadFile("bad", read) || ChunkFile_ReadIndex("bad", chunks, 9) || ChunkFile_ReadChunk("bad", 5, read)) << at;
    }
    folder.write("bad", good + "x");
    EXPECT_FALSE(ChunkFile_ReadFile("bad", read) || ChunkFile_ReadIndex("bad", chunks, 9));
    EXPECT_TRUE(ChunkFile_ReadChunk("bad", 5, read));  // this read stops before the damage
}
