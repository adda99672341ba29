// Draws random and damaged lists of packets. `VEK_PACKET_SECONDS=900` makes each test draw new lists for at least 15 minutes.
#include "psx/gpu/frame_end.h"
#include "psx/gte/gte.h"
#include "renderer/gl.h"
#include "tests/psx/gpu/packet_list.h"
#include "tests/renderer/stage.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <gtest/gtest.h>
#include <random>

namespace {
class Quiet {  // discards stderr, because damaged packets would fill it with messages
public:
    Quiet() : m_stderr(stderr) { stderr = std::fopen("/dev/null", "w"); }
    // The replacement must be closed before the old stream returns, or the real stderr would be
    // closed.
    ~Quiet() {
        std::fclose(stderr);
        stderr = m_stderr;
    }
    Quiet(const Quiet&) = delete;
    Quiet& operator=(const Quiet&) = delete;

private:
    std::FILE* m_stderr;
};

class ListMaker {
public:
    explicit ListMaker(u32 seed) : m_random(seed) {}

    u32 below(u32 limit) { return u32(m_random()) % limit; }

    // The reserve of 40 words covers the longest packet, 33 words of noise and a tag. About three
    // in four packets are known commands, so that the walk often gets past the first one.
    void fill(PacketList& list) {
        list.clear();
        while (list.used() + 40 < MemoryWords) list.add(below(4) ? primitive() : noise());
        u32* const memory = const_cast<u32*>(list.first());
        // Hits up to 63 places, tags and links included. Each hit flips one bit or replaces the
        // whole word.
        for (u32 damage = below(64); damage > 0; --damage) {
            u32& word = memory[below(MemoryWords)];
            word = below(2) ? word ^ 1u << below(32) : u32(m_random());
        }
    }

    static constexpr std::size_t MemoryWords = 4096;

private:
    // Can make 33 words, one more than a tag may announce.
    std::vector<u32> noise() {
        std::vector<u32> words(below(34));
        for (u32& word : words) word = u32(m_random());
        return words;
    }
    std::vector<u32> primitive() {  // a known command with random data
        static constexpr struct {
            u8 code, words;
        } kinds[] = {{0x20, 4}, {0x24, 7}, {0x28, 5}, {0x2C, 9}, {0x30, 6}, {0x34, 9}, {0x38, 8}, {0x3C, 12}, {0x40, 3}, {0x48, 5}, {0x50, 4},
                     {0x60, 3}, {0x64, 4}, {0x7C, 3}, {0x01, 5}, {0x02, 3}, {0xA0, 9}, {0xB2, 2}, {0xE3, 1},  {0xE4, 1}, {0xE1, 1}, {0xE5, 1}};
        const auto& kind = kinds[below(std::size(kinds))];
        std::vector<u32> words(kind.words);
        // Limits x to 1023 and y to 511, so that polygons aren't all refused for their size.
        for (u32& word : words) word = u32(m_random()) & 0x01FF03FF;
        // Bit 1 asks for half transparency, but only in drawing commands. In a setting it would
        // make another command: 0xE1 would become 0xE3.
        words[0] = u32(kind.code | (kind.code < 0x80 ? below(2) * 2 : 0)) << 24 | u32(m_random() & 0xFFFFFF);
        return words;
    }

    std::mt19937 m_random;
};

void drawRandomList(PacketList& list, u32 seed) {
    ListMaker maker(seed);
    maker.fill(list);
    PgeoMode = i32(maker.below(4));
    Gpu_SetAltMode(int(maker.below(2)));
    Gpu_SetPrimBufferBounds(0, nullptr, nullptr);
    for (int set = 0; set < int(RangeSet::Count); ++set) {
        const u32* const start = list.first() + maker.below(ListMaker::MemoryWords);
        RangeList_Append(RangeSet(set), start, start + maker.below(500));
    }
    if (maker.below(2)) Gpu_SetPrimBufferBounds(0, list.first(), list.first() + ListMaker::MemoryWords / 2);
    ParsePrimitivesLinkedList(list.first(), 0);
    // The counts must be checked here, because drawing empties the batch.
    EXPECT_LE(g_batch.vertexCount, kMaxBatchVertices);
    EXPECT_LE(g_batch.splitCount, kMaxBatchSplits);
    DrawPendingSplits(0);
}
}  // namespace

static void drawLists(u32 least) {
    const char* const asked = std::getenv("VEK_PACKET_SECONDS");
    // Without the variable the time is already over, so exactly `least` lists are drawn, with
    // seeds from 1 on. With it, the seeds start at a random number.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(asked ? std::atoi(asked) : 0);
    const Quiet quiet;
    PacketList list(ListMaker::MemoryWords);
    PacketList_ShowPicture();
    u32 seed = asked ? std::random_device()() : 1, lists = 0;
    for (; lists < least || std::chrono::steady_clock::now() < end; ++lists) {
        // The plain test runs without a `Stage`, so a frame may only begin when OpenGL is ready.
        if (g_renderer.glReady) Frame_BeginOnce();
        drawRandomList(list, seed++);
        Fps_Tick();
    }
    if (asked) std::printf("%u lists\n", lists);
    // The lists leave random modes and settings behind, which later tests in the same process
    // would inherit.
    PgeoMode = 0;
    PacketList_ShowPicture();
}

TEST(PacketSoak, DamagedListsStayInTheirMemory) { drawLists(300); }

class PacketSoakDrawn : public Stage {};
TEST_F(PacketSoakDrawn, DamagedListsReachThePicture) {
    drawLists(5);
    while (gl.GetError()) {}  // removes the OpenGL errors of packets whose textures don't exist
}
