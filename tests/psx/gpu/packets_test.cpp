/*
 * Feeds small packets to the list walker and checks what they leave in the batch, the drawing
 * state, video memory and stderr. In most tests the fixture's list is filled with `add`, and
 * `walk` then runs through it from its start and returns the messages; `draw` does both and
 * expects silence. Vertices pile up in the batch over several walks, so a test that wants a fresh
 * count must reset the batch as well as clear the list. Modes, buffer bounds and texture sources
 * are global too, and have to be put back by whoever changes them.
 */
#include "game/engine/game_globals.h"
#include "psx/gpu/texture_page.h"
#include "psx/gte/gte.h"
#include "psx/gte/precision_cache.h"
#include "renderer/renderer.h"
#include "renderer/vram.h"
#include "tests/psx/gpu/packet_list.h"

#include <algorithm>
#include <array>
#include <gtest/gtest.h>
#include <map>

namespace {
class Packets : public testing::Test {
protected:
    // `list` has registered its memory before this body runs. The body then clears what an earlier
    // test may have left: picture state, buffer bounds, options and depth mode.
    Packets() {
        PacketList_ShowPicture();
        Gpu_SetPrimBufferBounds(0, nullptr, nullptr);
        g_rendererOptions = {};
        PgeoMode = 0;
    }
    ~Packets() override {
        PgeoMode = 0;
        PacketList_ShowPicture();
    }

    // The walker reports damage only as text on stderr, so the captured text is the result.
    std::string walk() {
        testing::internal::CaptureStderr();
        ParsePrimitivesLinkedList(list.first(), 0);
        return testing::internal::GetCapturedStderr();
    }
    void draw(const std::vector<u32>& words) {
        list.add(words);
        EXPECT_EQ(walk(), "");
    }
    static std::vector<std::pair<float, float>> positions(int first = 0) {
        std::vector<std::pair<float, float>> all;
        for (int i = first; i < g_batch.vertexCount; ++i) all.emplace_back(g_batch.vertex[i].x, g_batch.vertex[i].y);
        return all;
    }

    // Uses the console's own block for primitives, so links point to where a game's packets would
    // be.
    PacketList list{ConsoleMemory()};

private:
    static std::span<u32> ConsoleMemory() { return FixedBlock_As<std::array<u32, 65536>, fixed_blocks::Primitives>(); }
};

// `words` leaves out the tag. `vertices` counts corners of triangles: 6 for a quad or one line
// segment, 18 for the three segments of 0x4C. 0x58 and 0x5C have 0, because their words are
// consumed without drawing.
struct Command {
    int words, vertices;
};
// Words and vertices of each command. The keys are command codes without their lowest two bits.
const std::map<u32, Command> Polygons = {{0x20, {4, 3}},  {0x24, {7, 3}}, {0x28, {5, 6}},  {0x2C, {9, 6}},  {0x30, {6, 3}}, {0x34, {9, 3}}, {0x38, {8, 6}},
                                         {0x3C, {12, 6}}, {0x40, {3, 6}}, {0x48, {5, 12}}, {0x4C, {6, 18}}, {0x50, {4, 6}}, {0x58, {7, 0}}, {0x5C, {9, 0}}};
const std::map<u32, Command> Rectangles = {{0x60, {3, 6}}, {0x64, {4, 6}}, {0x68, {2, 6}}, {0x70, {2, 6}}, {0x74, {3, 6}}, {0x78, {2, 6}}, {0x7C, {3, 6}}};

// Polygons and lines accept all four values of the low two bits, but rectangles refuse bit 0: 0x62
// gives {3, 6} and 0x61 gives {0, 0}. Zero words stand for a refused code.
Command expected(u32 code) {
    if (const auto p = Polygons.find(code & ~3u); p != Polygons.end()) return p->second;
    const auto r = Rectangles.find(code & ~3u);
    return r != Rectangles.end() && !(code & 1) ? r->second : Command{0, 0};
}
}  // namespace

TEST_F(Packets, EveryDrawingCodeUsesItsWordsAndGivesItsVertices) {
    for (u32 code = 0x20; code < 0x80; ++code) {
        SCOPED_TRACE(testing::Message() << std::hex << code);
        const Command command = expected(code);
        list.clear();
        Gpu_ResetBatch();
        // A refused code has 0 words in the table, but still needs one to hold the code itself.
        std::vector<u32> words(std::size_t(std::max(command.words, 1)), Xy(10, 10));
        words[0] = code << 24 | 0x102030;
        list.add(words);
        const std::string log = walk();
        EXPECT_EQ(g_batch.vertexCount, command.vertices);
        EXPECT_EQ(log.empty(), command.words != 0) << log;
        // The message names the group and not the code, so 0x61 is reported as 60.
        const std::string refusal = "Unhandled zero length " + std::to_string(code >> 4) + "0 primitive";
        EXPECT_EQ(log.find(refusal) != std::string::npos, command.words == 0) << log;
        // Both sides ask for vertices first, because without any there is no split to look at.
        EXPECT_EQ(command.vertices && g_batch.split[0].blend != BlendMode::Opaque, command.vertices && (code & 2));
    }
}

TEST_F(Packets, PolygonsTakePositionsTexturesAndColours) {
    const u32 page = 5 | 1 << 5 | 7 << 10;  // texture page 5, blend mode 1, and a tint
    // The corners 0, 1, 2, 3 become the triangles 0, 1, 2 and 1, 2, 3, so vertex 5 is the last
    // corner. Its colour 0x0A0B0C has red in the lowest byte: 12, 11, 10. Palette and page come
    // from the first two texture words and must reach this corner too.
    draw({0x3E010203, Xy(1, 2), Uv(10, 20, 0x7812), 0x040506, Xy(11, 2), Uv(30, 20, page), 0x070809, Xy(1, 12), Uv(10, 40), 0x0A0B0C, Xy(11, 12), Uv(30, 40)});
    EXPECT_EQ(positions(), (std::vector<std::pair<float, float>>{{1, 2}, {11, 2}, {1, 12}, {11, 2}, {1, 12}, {11, 12}}));
    const RenderVertex& last = g_batch.vertex[5];
    EXPECT_EQ(last.page, 5);
    EXPECT_EQ(last.palette, 0x7812);
    EXPECT_EQ(last.recolourTag, 4);
    EXPECT_EQ(last.multiplier, 2);
    EXPECT_EQ((std::vector<int>{last.u, last.v, last.red, last.green, last.blue, last.alpha}), (std::vector<int>{30, 40, 12, 11, 10, 255}));
    // Every vertex carries the bounds of the whole texture piece, not just its own coordinates.
    EXPECT_EQ((std::vector<int>{last.minU, last.minV, last.maxU, last.maxV}), (std::vector<int>{10, 20, 30, 40}));
    EXPECT_EQ(g_batch.split[0].blend, BlendMode::Add);
    EXPECT_EQ(g_batch.split[0].kind, TextureKind::Palette4);
    EXPECT_TRUE(g_batch.split[0].twoPass);
}

TEST_F(Packets, PlainTexturesKeepTheirColours) {
    draw({0x25102030, Xy(0, 0), 0, Xy(9, 0), 0, Xy(0, 9), 0});
    // Bit 0 of 0x25 replaces the packet's colour by the neutral 128; otherwise red would be 0x30,
    // or 48.
    EXPECT_EQ(g_batch.vertex[0].red, 128);
    draw({0x24102030, 0xFFFFFFFF, 0, 0xFFFFFFFF, 0, 0xFFFFFFFF, 0});  // a triangle whose corners are all -1 is not drawn
    EXPECT_EQ(g_batch.vertexCount, 6);                                // `draw` walks the whole list, so the first triangle is drawn twice
}

TEST_F(Packets, LinesAreOnePixelThick) {
    // The packet runs from right to left, but the result starts at the left, so the colours must
    // change places with the points: vertex 0 gets red 0x66 from the second point. The last pixel
    // counts, hence 21 and not 20.
    draw({0x50112233, Xy(20, 5), 0x445566, Xy(10, 5)});
    EXPECT_EQ(positions(), (std::vector<std::pair<float, float>>{{10, 5}, {21, 5}, {10, 6}, {21, 5}, {10, 6}, {21, 6}}));
    EXPECT_EQ(g_batch.vertex[0].red, 0x66);
    EXPECT_EQ(g_batch.vertex[5].red, 0x33);
    list.clear();
    Gpu_ResetBatch();
    // A steep line gets its thickness in x instead, and its last row 9 is included, so it ends at
    // 10.
    draw({0x40112233, Xy(3, 9), Xy(3, 1)});
    EXPECT_EQ(positions(), (std::vector<std::pair<float, float>>{{3, 1}, {4, 1}, {3, 10}, {4, 1}, {3, 10}, {4, 10}}));
}

TEST_F(Packets, RectanglesCutTheirTextureAndThePageWord) {
    g_gpuState.draw.texturePage = 0xF405;
    // The right edge would be 248 + 16 = 264, which doesn't fit the texture page and is cut to
    // 255.
    draw({0x7C808080, Xy(4, 4), Uv(248, 0)});
    EXPECT_EQ(g_batch.vertex[5].u, 255);
    EXPECT_EQ(g_batch.vertex[5].v, 16);
    // A rectangle takes its page from the drawing state and writes it back without some upper
    // bits. Here 0xF405 loses the top two.
    EXPECT_EQ(g_gpuState.draw.texturePage, 0x3405);
    g_gpuState.draw.texturePage = 0x1C05;
    // The list still holds the first rectangle, so both are drawn before the page is checked.
    draw({0x7C808080, Xy(4, 4), Uv(0, 0)});
    EXPECT_EQ(g_gpuState.draw.texturePage, 5);
}

TEST_F(Packets, OversizePolygonsAreLeftOut) {
    const auto vertices = [&](std::vector<u32> words) {
        list.clear();
        Gpu_ResetBatch();
        draw(words);
        return g_batch.vertexCount;
    };
    // The largest size that is still drawn: 1023 wide and 511 high. One more in either direction
    // removes the triangle.
    EXPECT_EQ(vertices({0x20000000, Xy(0, 0), Xy(1023, 0), Xy(0, 511)}), 3);
    EXPECT_EQ(vertices({0x20000000, Xy(0, 0), Xy(1024, 0), Xy(0, 9)}), 0);
    EXPECT_EQ(vertices({0x20000000, Xy(0, 0), Xy(9, 0), Xy(0, 512)}), 0);
    // The two halves of a quad are judged separately. The first spans 1200 and is dropped; the
    // second goes from 100 to 300 and stays, so the batch starts at x = 100.
    EXPECT_EQ(vertices({0x28000000, Xy(-1000, 0), Xy(100, 0), Xy(200, 9), Xy(300, 9)}), 3);
    EXPECT_EQ(g_batch.vertex[0].x, 100);
    g_rendererOptions.aspect = 1;
    // With this aspect a width of 768 is already too much, although it is well below the usual
    // limit.
    EXPECT_EQ(vertices({0x20000000, Xy(0, 0), Xy(768, 0), Xy(0, 9)}), 0);
    // The mark lifts the size limit for packets in this range. `vertices` starts the list anew, so
    // its packet lies at the marked address.
    RangeMark_AddNoSizeCull(list.first(), list.end());
    Gpu_SetPrimBufferBounds(0, list.first(), list.end());
    EXPECT_EQ(vertices({0x20000000, Xy(0, 0), Xy(1024, 0), Xy(0, 9)}), 3);
}

TEST_F(Packets, SettingsChangeTheDrawingState) {
    const DrawEnv& d = g_gpuState.draw;
    draw({0xE1000000});
    EXPECT_TRUE(d.drawToDisplay) << "needs the area in the same packet";
    draw({0xE3000000 | 16 | 8 << 10, 0xE4000000 | 319 | 239 << 10, 0xE50007FF, 0xE1000205, 0xE2000000 | 1 | 2 << 5 | 3 << 10 | 4 << 15, 0xE6000001});
    // The packet gives two corners that both belong to the area, but the state keeps a size: 319 -
    // 16 + 1 = 304 and 239 - 8 + 1 = 232.
    EXPECT_EQ((std::vector<int>(d.clip, d.clip + 4)), (std::vector<int>{16, 8, 304, 232}));
    // Offsets are signed numbers of 11 bits, so 0x7FF is -1.
    EXPECT_EQ((std::vector<int>(d.offset, d.offset + 2)), (std::vector<int>{-1, 0}));
    // The state keeps the window's offset before its mask, the reverse of the order in the packet
    // word.
    EXPECT_EQ((std::vector<int>(d.texWindow, d.texWindow + 4)), (std::vector<int>{3, 4, 1, 2}));
    EXPECT_EQ(d.texturePage, 5);
    EXPECT_EQ(d.dither, 1);
    EXPECT_FALSE(d.drawToDisplay);
    EXPECT_EQ(g_gpuState.maskSet, 1);
    // Positions now count from the corner of the drawing area. The setting between the two rectangles only applies to the second one.
    list.clear();
    draw({0x68FFFFFF, Xy(20, 10), 0xE6000000, 0x68FFFFFF, Xy(20, 10)});
    EXPECT_EQ(g_batch.vertex[0].x, 20 - 1 - 16);
    // Each split must keep the mask setting of its own moment, since the walk is over before
    // anything is drawn.
    ASSERT_EQ(g_batch.splitCount, 2);
    EXPECT_TRUE(g_batch.split[0].maskSet);
    EXPECT_FALSE(g_batch.split[1].maskSet);
}

TEST_F(Packets, PrimitivesOfOneStateShareASplit) {
    const auto quad = [](u32 code, u32 palette, u32 page) {
        return std::vector<u32>{code << 24, Xy(0, 0), Uv(0, 0, palette), Xy(9, 0), Uv(9, 0, page), Xy(0, 9), Uv(0, 9), Xy(9, 9), Uv(9, 9)};
    };
    // The palette is stored in the vertices, so two palettes don't need two splits.
    for (u32 palette : {1u, 2u}) list.add(quad(0x2C, palette, 5));
    list.add(quad(0x2C, 1, 5 | 2 << 5));  // opaque, so this quad joins the split in spite of its blend mode
    list.add(quad(0x2C, 1, 5 | 1 << 7));
    for (int i = 0; i < 2; ++i) list.add(quad(0x2E, 1, 5));  // half transparent textures are drawn in two passes, so these quads can't share a split
    EXPECT_EQ(walk(), "");
    std::vector<int> counts;
    for (int i = 0; i < g_batch.splitCount; ++i) counts.push_back(g_batch.split[i].vertexCount);
    // The first three quads share 18 vertices. The fourth has another texture depth and starts a
    // new split, and each of the last two stands alone.
    EXPECT_EQ(counts, (std::vector<int>{18, 6, 6, 6}));
}

TEST_F(Packets, OtherTexturesStandInForPages) {
    // Names texture 77 with a size of 64 x 32 for the primitives that follow. The same command
    // with zeros ends this before the second quad.
    list.add({0xB1000000 | 77, 64 | 32 << 16});
    list.add({0x2E808080, Xy(0, 0), 0, Xy(9, 0), 0, Xy(0, 9), 0, Xy(9, 9), 0});
    list.add({0xB1000000, 0});
    Gpu_SetTextureSourceC(5, 100, 50);
    // The upper bits of this page word, 0xBC00, send the quad to the texture source set just
    // above.
    list.add({0x2E808080, Xy(0, 0), 0, Xy(9, 0), 0xBC000000, Xy(0, 9), 0, Xy(9, 9), 0});
    EXPECT_EQ(walk(), "");
    // Must come before the ASSERT, which leaves the test when it fails and would keep the source
    // set for later tests. The splits already hold their own values.
    Gpu_SetTextureSourceC(0, 0, 0);
    ASSERT_EQ(g_batch.splitCount, 2);
    const DrawSplit &given = g_batch.split[0], &routed = g_batch.split[1];
    EXPECT_EQ(given.texture, 77u);
    EXPECT_EQ(given.textureHeight, 32);
    EXPECT_EQ(given.kind, TextureKind::Plain);
    // 0x2E is half transparent, and with a console texture it would need two passes; the given
    // texture is drawn in one.
    EXPECT_FALSE(given.twoPass);
    EXPECT_EQ(routed.texture, 5u);
    EXPECT_EQ(routed.textureWidth, 100);
}

TEST_F(Packets, TransfersReachVideoMemory) {
    // Each data word holds two pixels, the left one in the low half, so the 2 x 2 image is 1, 2
    // above 3, 4.
    list.add({0xA0000000, Xy(600, 10), Xy(2, 2), 0x00020001, 0x00040003});
    // Copies the image that the packet before has just loaded, so this also checks that transfers
    // run in list order.
    list.add({0x01000000, 0x80000000, Xy(600, 10), Xy(700, 20), Xy(2, 2)});
    list.add({0x02F80000, Xy(702, 20), Xy(1, 1)});
    EXPECT_EQ(walk(), "");
    EXPECT_EQ(g_vramMirror[11][601], 4);
    EXPECT_EQ(g_vramMirror[20][700], 1);
    EXPECT_EQ(g_vramMirror[21][701], 4);
    // The fill colour has 8 bits per channel: its blue 0xF8 becomes 31 in the upper five colour
    // bits.
    EXPECT_EQ(g_vramMirror[20][702], 31 << 10);
    // If an image claims to be larger than its packet, only the rows in the packet are used.
    list.clear();
    list.add({0xA0000000, Xy(600, 10), Xy(2, 300), 0x00080007});
    EXPECT_EQ(walk(), "");
    EXPECT_EQ(g_vramMirror[10][601], 8);
    // The packet had data for one row only, so the second row keeps the 4 of the first transfer.
    EXPECT_EQ(g_vramMirror[11][601], 4);
}

TEST_F(Packets, DamagedListsEnd) {
    // 32 words are the longest packet allowed. The zeros after the point are skipped without a
    // message.
    std::vector<u32> longest(32, 0);
    std::copy_n(std::begin({0x68000000u, 0u}), 2, longest.begin());
    list.add(longest);
    EXPECT_EQ(walk(), "");
    EXPECT_EQ(g_batch.vertexCount, 6);
    longest.push_back(0);
    list.add(longest);
    list.add({0x68000000, 0});
    EXPECT_NE(walk().find("got invalid tag length 33"), std::string::npos);
    // The second walk adds only the 6 vertices of the first packet. The walk ends at the bad tag,
    // so the good packet behind it is not drawn.
    EXPECT_EQ(g_batch.vertexCount, 12);

    list.clear();
    u32* const first = list.add({0x68000000, 0});
    *first = (*first & ~OtEnd) | 0x123456;
    EXPECT_NE(walk().find("invalid OT link"), std::string::npos);
    // A packet that links to itself would keep the walk going for ever if circles weren't noticed.
    PacketList::link(first, first);
    EXPECT_NE(walk().find("runs in a circle"), std::string::npos);

    // A primitive that reaches beyond the registered memory is refused.
    u32* const atEnd = list.end() - 3;
    // The tag promises 12 words, but only two lie before the end of the memory. The first packet
    // is intact and still gives its 6 vertices.
    atEnd[0] = OtEnd | 12u << 24;
    atEnd[1] = 0x3C000000;
    atEnd[2] = 0;
    PacketList::link(first, atEnd);
    Gpu_ResetBatch();
    EXPECT_NE(walk().find("Unhandled zero length 30"), std::string::npos);
    EXPECT_EQ(g_batch.vertexCount, 6);
}

TEST_F(Packets, EmptyEntriesDrawNothing) {
    for (int i = 0; i < 100; ++i) list.add({});
    EXPECT_EQ(walk(), "");
    EXPECT_EQ(g_batch.splitCount, 0);
}

TEST_F(Packets, LonePacketsAreMarked) {
    // This array is not registered, which is allowed because its end mark leaves no link to
    // follow. The second argument of the walk, 1, reaches the split as `stencilWrite`.
    const u32 alone[] = {OtEnd | 2u << 24, 0x68FFFFFF, 0};
    ParsePrimitivesLinkedList(alone, 1);
    ASSERT_EQ(g_batch.splitCount, 1);
    EXPECT_EQ(g_batch.split[0].stencilWrite, 1);
    // The same packet without the end mark claims a successor. It is refused before drawing, so
    // the count stays at the 6 vertices of the first call.
    const u32 linked[] = {2u << 24, 0x68FFFFFF, 0};
    testing::internal::CaptureStderr();
    ParsePrimitivesLinkedList(linked, 0);
    EXPECT_NE(testing::internal::GetCapturedStderr().find("unregistered linked DrawOTag packet"), std::string::npos);
    EXPECT_EQ(g_batch.vertexCount, 6);
}

TEST_F(Packets, FullBuffersDropAndSayHowMuch) {
    for (int i = 0; i < 1000; ++i) list.add({0x70000000, Xy(i & 255, 0)});
    PgeoMode = 0;
    testing::internal::CaptureStderr();
    for (int i = 0; i < 44; ++i) ParsePrimitivesLinkedList(list.first(), 0);  // more vertices than the buffer holds
    // 44 walks of 1000 rectangles need 264000 vertices. Only whole rectangles are stored: 43690 of
    // them make 262140, the last 4 places stay empty, and 310 rectangles are dropped.
    EXPECT_EQ(g_batch.vertexCount, 262140);
    EXPECT_EQ(g_batch.droppedPrimitives, 310);
    // The report is written when the batch is drawn, and drawing also empties the batch.
    DrawPendingSplits(0);
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(log.find("vertex buffer full (262144 vertices): dropped 310 primitives (1860 vertices); this batch needed 264000"), std::string::npos) << log;
    EXPECT_EQ(g_batch.vertexCount, 0);
}

TEST_F(Packets, MoreSplitsThanFitAreDrawnInParts) {
    // The mask setting changes before each point, so no two points can share a split.
    for (u32 i = 0; i < 5000; ++i) list.add({0xE6000000 | (i & 1)}), list.add({0x68000000, 0});
    EXPECT_EQ(walk(), "");
    // The walk itself drew the first 4094 splits when the table had no more room, and 906 are
    // left. The report below must still count both parts as one batch of 5000.
    EXPECT_EQ(g_batch.splitCount, 5000 - 4094);
    testing::internal::CaptureStderr();
    DrawPendingSplits(0);
    EXPECT_NE(testing::internal::GetCapturedStderr().find("1 batches drawn in parts since the last report, largest needed 5000 splits in 2 parts"),
              std::string::npos);
}

TEST_F(Packets, DepthFollowsThePacketsPlace) {
    PgeoMode = 2;
    PrecisionCache_BeginFrame();
    const auto triangle = [&](bool precise, u32 code = 0x20) {
        u32* const packet = list.add({code << 24, Xy(1, 1), Xy(9, 1), Xy(1, 9)});
        // Words 2 to 4 are the corners, after the tag and the colour. Precise positions are stored
        // for the address of a corner, together with its word; the other triangles have theirs
        // cleared, so that nothing old is found there.
        for (int i = 2; i < 5; ++i) precise ? PrecisionCache_StoreXY(packet + i, 1.5f, 2.5f, 400, packet[i]) : PrecisionCache_ClearXY(packet + i);
        return packet;
    };
    Gpu_SetPrimBufferBounds(0, list.first(), list.end());
    triangle(true);
    triangle(false);
    u32* const water = triangle(true, 0x22);
    RangeMark_AddDepthReadOnly(water, water + 5);
    EXPECT_EQ(walk(), "");
    std::vector<DepthMode> modes;
    for (int i = 0; i < g_batch.splitCount; ++i) modes.push_back(g_batch.split[i].depth);
    // A precise triangle tests and writes depth, one without precise corners does neither, and the
    // marked one only tests. Each needs its own split.
    EXPECT_EQ(modes, (std::vector{DepthMode::TestWrite, DepthMode::Off, DepthMode::Test}));
    EXPECT_TRUE(g_batch.split[2].deferred);
    EXPECT_EQ(g_batch.vertex[0].depth, 400);
    EXPECT_EQ(g_batch.vertex[0].y, 2.5f);
    // Vertex 3 starts the triangle without precise corners, so it has the packet's whole number
    // and not 1.5.
    EXPECT_EQ(g_batch.vertex[3].x, 1);
    Gpu_SetPrimBufferBounds(0, nullptr, nullptr);
    EXPECT_FALSE(Packet_Classify(water).inBuffer);
    // The mark still exists, but it has no effect on a packet outside the primitive buffer.
    EXPECT_FALSE(Packet_Classify(water).depthReadOnly);
}

TEST_F(Packets, AFullSplitTableHasRoomForThePartWithoutDepth) {
    PgeoMode = 2;
    PrecisionCache_BeginFrame();
    u32* const triangle = list.add({0x20000000, Xy(1, 1), Xy(9, 1), Xy(1, 9)});
    for (int i = 2; i < 5; ++i) PrecisionCache_StoreXY(triangle + i, 1.5f, 2.5f, 400, triangle[i]);
    for (u32 i = 0; i < 3000; ++i) list.add({0xE6000001 - (i & 1)}), list.add({0x68000000, 0});  // two splits each, so that an odd number fills the table
    Gpu_SetPrimBufferBounds(0, list.first(), list.end());
    EXPECT_EQ(walk(), "");
    // The triangle takes one split and the points 6000. Exactly one full table was drawn on the
    // way, so no place in it was left unused.
    EXPECT_EQ(g_batch.splitCount, 1 + 2 * 3000 - kMaxBatchSplits);
    Gpu_SetPrimBufferBounds(0, nullptr, nullptr);
}

TEST(RangeMarks, GrowAndHold) {
    static u32 memory[4096];
    PacketList_ShowPicture();
    Gpu_SetPrimBufferBounds(0, nullptr, nullptr);
    RangeMark_AddPreciseOutside(memory, memory + 10);
    // Touches the range before it, and place 15 must stay marked when the two meet. The end of a
    // range is not part of it, so 20 is free.
    RangeMark_AddPreciseOutside(memory + 10, memory + 20);
    RangeMark_AddPreciseOutside(memory + 30, memory + 40);
    // An empty range must mark nothing, not even the place where it starts.
    RangeMark_AddPreciseOutside(memory + 50, memory + 50);
    RangeMark_AddFlushPoint(memory + 60, memory + 61);
    const auto isMarked = [](int place) { return Packet_Classify(memory + place).preciseOutside; };
    EXPECT_TRUE(isMarked(15) && isMarked(39));
    EXPECT_FALSE(isMarked(20) || isMarked(50));
    EXPECT_TRUE(Packet_Classify(memory + 60).flushPoint);
    RangeMark_AddPreciseOutside(memory + 21, memory + 22);  // a range that lies before others that were added earlier
    EXPECT_TRUE(isMarked(21) && isMarked(31));
    // The gaps of three words keep the ranges from joining, so each takes its own place. The table
    // holds 512: number 511 is still marked, and the next one is ignored.
    for (int i = 0; i < 600; ++i) RangeMark_AddNoSizeCull(memory + 4 * i, memory + 4 * i + 1);
    Gpu_SetPrimBufferBounds(0, memory, memory + 4096);
    EXPECT_TRUE(Packet_Classify(memory + 4 * 511).noSizeCull);
    EXPECT_FALSE(Packet_Classify(memory + 4 * 512).noSizeCull);
    Gpu_SetPrimBufferBounds(0, nullptr, nullptr);
}

TEST(DrawSplits, DeferredOnesWaitForTheEndOfTheirRun) {
    // Static, because the callback below captures nothing and can only reach such a variable. It
    // is cleared for the case that the test runs repeatedly.
    static std::vector<std::pair<int, DrawPass>> order;
    order.clear();
    DrawSplit splits[6] = {};
    // The first vertex serves as the split's number in the recorded order.
    for (int i = 0; i < 6; ++i) splits[i].firstVertex = i;
    splits[0].prePass = splits[0].deferred = true;
    splits[1].flushPoint = true;
    splits[2].deferred = splits[2].inBuffer = true;
    splits[3].redrawReadOnly = true;
    splits[4].inBuffer = true;
    Splits_Draw(splits, 6, [](const DrawSplit& s, DrawPass pass) { order.emplace_back(s.firstVertex, pass); });
    using enum DrawPass;
    // Split 0 lays down its depth first and has its normal pass before the flush point, split 1.
    // Split 2 waits until 3 and 4 are drawn. Only then does 3 get its second pass, over the depth,
    // and 5 follows after everything that waited.
    EXPECT_EQ(order, (std::vector<std::pair<int, DrawPass>>{
                         {0, DepthFirst}, {0, Normal}, {1, Normal}, {3, Normal}, {4, Normal}, {2, Normal}, {3, OverDepth}, {5, Normal}}));
}
