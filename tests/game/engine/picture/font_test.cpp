/*
 * Checks the drawing of icons, texts, start lights and the horizon by reading the GPU packets they
 * leave in memory. The fixture sets up a packet arena, an ordering-table entry to link into, and a
 * font in which every character has the same icon. A test calls a drawing function and then looks
 * at the words of the packets, which lie one behind the other from the arena's start. Memory that
 * links point into has to be registered with the bridge first.
 */
#include "core/ids/icon.h"
#include "game/draw/sky.h"
#include "game/draw/start_lights.h"
#include "game/engine/picture/font.h"
#include "game/engine/view/frame_buffers.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gte/gte.h"
#include "renderer/renderer.h"
#include "tests/support/console_static.h"
#include "tests/support/fresh_game.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {
// A corner's word holds x in the low half and y in the high half. Both are signed, so corners off
// the screen come out negative.
i16 lowX(u32 word) { return i16(word); }
i16 highY(u32 word) { return i16(word >> 16); }

class Drawing : public testing::Test {
protected:
    Drawing() {
        PsxBridge_Reset();
        m_memory = static_cast<u32*>(AllocMem(Size));
        PrimBuffer_Set(arena(), m_memory, Size);
        PsxBridge_RegisterRange("packets", m_memory, Size);
        Game().drawBuffer = &Game().displayBuffers[0];
        // The last word of the registered range serves as the ordering-table entry, far behind the
        // few packets that a test makes.
        entry = m_memory + Size / 4 - 1;
        *entry = OtEnd;
        Game().textOtEntry = entry;
        g_rendererOptions = {};
        PgeoMode = 0;
        icon = static_cast<IconEntry*>(AllocMem(sizeof(IconEntry)));
        *icon = {"icon", 0, {10, 20, 0x7800, 110, 20, 0x1F, 10, 60, 110, 60}};
        group = static_cast<IconGroup*>(AllocMem(sizeof(IconGroup)));
        // Console pointers take 4 bytes each, hence 94 * 4 for the 94 characters.
        auto* const icons = static_cast<ConsolePtr<IconEntry>*>(AllocMem(94 * 4));
        std::fill_n(icons, 94, icon);
        *group = {"font", 0, 94, icons};
        // Every group is the same font, so it makes no difference which group a font number
        // selects.
        for (Ptr<IconGroup>& g : Game().iconGroups) g = group;
    }
    ~Drawing() override {
        PsxBridge_Reset();
        g_rendererOptions = {};
    }
    PrimArena& arena() { return Game().displayBuffers[0].primitives; }
    // Each packet starts with a link word that `words` does not count, so word 1 is the first one
    // with data. This and `packets` work only while the packets in the arena have the same size.
    const u32* packet(int words, int index = 0) { return m_memory + (words + 1) * index; }
    int packets(int words) { return int(arena().cursor - m_memory) / (words + 1); }

    static constexpr i32 Size = 65536;
    FreshGame game;
    u32* m_memory;
    u32* entry;
    IconEntry* icon;
    IconGroup* group;
};
}  // namespace

TEST_F(Drawing, IconsKeepTheirTextureAndSqueezeInWidePictures) {
    Prim_AddIconFT4(icon, 200, 50, arena(), entry, 2, 4096);
    const u32* p = packet(9);
    EXPECT_EQ(p[1], 0x2F808080u);
    EXPECT_EQ(p[5] >> 16, 0x3Fu) << "blend mode 1";
    EXPECT_EQ(p[2], 200u | 50u << 16);
    // The icon covers 100 by 40 texels, and 4096 is a scale of 1, so the last corner lies at (300,
    // 90).
    EXPECT_EQ(p[8], 300u | 90u << 16);
    g_rendererOptions.aspect = 1;
    // In the wide picture 100 units shrink to 75. The first icon keeps its middle at 250 and so
    // runs from 212 to 288. The second is squeezed towards x = 0, so its left edge moves from 200
    // to 150.
    Prim_AddIconFT4(icon, 200, 50, arena(), entry, 0, 4096);
    Prim_AddIconFT4(icon, 200, 50, arena(), entry, 0, 4096, 0);
    EXPECT_EQ(lowX(packet(9, 1)[2]), 212);
    EXPECT_EQ(lowX(packet(9, 1)[4]), 288);
    EXPECT_EQ(packet(9, 1)[1] >> 24, 0x2Du);
    EXPECT_EQ(lowX(packet(9, 2)[2]), 150);
}

TEST_F(Drawing, FullArenasTakeNothing) {
    const u32 before = *entry;
    // With the cursor behind the limit, each call must leave both the arena and the ordering table
    // as they were.
    arena().cursor = arena().limit + 1;
    Prim_AddIconGT4(icon, 0, 0, arena(), entry, Font_Colours(0), 0, 4096);
    Prim_AddIconFT4(icon, 0, 0, arena(), entry, 0, 4096);
    Prim_AddRectF4({0, 0, 1, 1}, 0, entry, arena());
    Font_DrawString("TEXT", 0, 0, ids::Font::Big, 0);
    EXPECT_EQ(arena().cursor.get(), arena().limit + 1);
    EXPECT_EQ(*entry, before);
}

TEST_F(Drawing, TextsAreMeasuredAlignedAndCut) {
    EXPECT_EQ(Font_MeasureAll("a*b", ids::Font::Big), 17 + 33 + 17);
    // The control character at the start has no width, and a full stop and a colon take 7 each
    // instead of 13.
    EXPECT_EQ(Font_MeasureAll("\1a.:", ids::Font::Small), 13 + 7 + 7);
    EXPECT_EQ(Font_MeasureText("abc", 2, ids::Font::Small), 26);

    Font_DrawString("a b", 256, 10, ids::Font::Big, ids::TextColour::AlignCentre | ids::TextColour::White);
    // The space moves the pen by 17 but makes no packet, so the second letter stands 34 to the
    // right. All three take 51, and half of that, 25, is the shift to the left of 256.
    ASSERT_EQ(packets(12), 2);
    EXPECT_EQ(lowX(packet(12)[2]), 256 - 25);
    EXPECT_EQ(lowX(packet(12, 1)[2]), 256 - 25 + 34);
    EXPECT_EQ(packet(12)[1], 0x3C000000 | Font_Colours(ids::TextColour::White).corner[0]);
    Font_DrawString("abc", 0, 0, 0, ids::Font::Big, 0);
    EXPECT_EQ(packets(12), 2);
    static u32& other = Console_Static<u32>();
    other = OtEnd;
    const u32 before = *entry;
    // The optional last argument links the text into another entry and must leave the game's own
    // text entry alone.
    Font_DrawString("a", 0, 0, ids::Font::Small, 0, &other);
    EXPECT_EQ(PsxBridge_HostPointerForToken(other), packet(12, 2));
    EXPECT_EQ(*entry, before);
    EXPECT_EQ(Game().textOtEntry.get(), entry);

    char out[16];
    // Three dots take 21 of the 100, and the remaining 79 hold six letters of 13. Without the dots
    // seven letters would fit.
    EXPECT_EQ(Font_TruncateToWidth("abcdefgh", out, sizeof out, 100, ids::Font::Small), 6 * 13 + 3 * 7);
    EXPECT_STREQ(out, "abcdef...");
    EXPECT_EQ(Font_CharsThatFit("abcdefgh", 100, ids::Font::Small), 6);
    // Not even the dots fit into 5, so the text becomes empty.
    Font_TruncateToWidth("abc", out, sizeof out, 5, ids::Font::Small);
    EXPECT_STREQ(out, "");
}

TEST_F(Drawing, LightsComeOnOneAfterTheOther) {
    IconEntry* const lights = static_cast<IconEntry*>(AllocMem(4 * sizeof(IconEntry)));
    // Each picture's u coordinate is its index, so a packet shows which picture it uses: 0 and 1
    // are red off and on, 2 and 3 green off and on.
    for (u8 i = 0; i < 4; ++i) lights[i] = {"light", 0, {i, 0, 0, u8(i + 16), 0, 0, i, 16, u8(i + 16), 16}};
    Game().lightRedOff = &lights[0];
    Game().lightRedOn = &lights[1];
    Game().lightGreenOff = &lights[2];
    Game().lightGreenOn = &lights[3];
    Game().viewRecords[0].width = 512;
    Game().viewRecords[0].height = 216;
    Game().viewRecords[0].ot = Game().textOtEntry;
    struct {
        i32 countdown;
        std::vector<int> u;  // horizontal texture coordinate of each light
        int y;
    } const cases[] = {{3360, {0, 0, 0, 2}, 20}, {2880, {1, 0, 0, 2}, 56}, {1921, {1, 0, 0, 2}, 56},
                       {960, {1, 1, 1, 2}, 56},  {0, {1, 1, 1, 3}, 56},    {-480, {1, 1, 1, 3}, 20}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.countdown);
        // Starts the arena afresh, so that packet 0 belongs to this case.
        arena().cursor = m_memory;
        Game().startCountdown = c.countdown;
        StartLights_Draw(Game());
        ASSERT_EQ(packets(9), 4);
        for (int i = 0; i < 4; ++i) EXPECT_EQ(packet(9, i)[3] & 255, u32(c.u[std::size_t(i)]));
        EXPECT_EQ(highY(packet(9)[2]), c.y);
        // Four lights of 16 units are 64 wide, so the row starts 32 to the left of the middle of
        // the 512 wide view.
        EXPECT_EQ(lowX(packet(9)[2]), 256 - 32);
    }
    arena().cursor = m_memory;
    Game().startCountdown = -960;
    StartLights_Draw(Game());
    EXPECT_EQ(packets(9), 0);
}

TEST_F(Drawing, HorizonIsCutAtTheTopOfTheView) {
    CameraView& view = Game().viewRecords[0];
    view.width = 512;
    view.height = 216;
    view.angles = {2048, 0, 0};
    u32* const table = static_cast<u32*>(AllocMem(4096));
    PsxBridge_RegisterRange("table", table, 4096);
    std::fill_n(table, 1024, OtEnd);
    view.ot = table;
    // Rows count from the middle of the view, which is 108 high up to there: -208 becomes row -100
    // and -8 becomes row 100.
    const Horizon horizon = {{{-208, -8, 0, 0x646464}, {-8, 0, 0, 0}, {0, 4, 0, 0}}, 0, 0};
    Sky_DrawHorizonBands(view, horizon, arena());
    // Three bands of two triangles each.
    ASSERT_EQ(packets(6), 6);
    // The first band reaches from row -100 to row 100, so the top of the view cuts it in half.
    for (int i = 0; i < 2; ++i)
        for (int corner = 0; corner < 3; ++corner) {
            const u32 xy = packet(6, i)[2 + 2 * corner], rgb = packet(6, i)[1 + 2 * corner] & 0xFF;
            // The colour rises from 0 at row -100 to 100 at row 100, so the cut at row 0 must have
            // 50. Keeping the colour of the old corner there would shift the shading.
            EXPECT_TRUE((highY(xy) == 0 && rgb == 50) || (highY(xy) == 100 && rgb == 100)) << highY(xy) << " " << rgb;
        }
}
