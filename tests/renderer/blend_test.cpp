// Tests how shapes look in the renderer's picture.
#include "renderer/vram.h"
#include "tests/renderer/stage.h"

#include <algorithm>

// Draws small shapes with the Stage helpers and compares single pixels, or one whole sheet, with
// expected colours. The fixture shows a black 160 x 120 display and puts one test picture into
// video memory in three formats, where the page and palette constants find it. Most tests open
// splits, add shapes and call flush before they read the scene back. The depth test passes its
// splits to DrawSplit_Draw itself, because it has to look at the picture between the passes.
constexpr int kWidth = 160, kHeight = 120;

// Each part must lie in 0 to 31, or it spills into the next one. Example: (31, 16, 0) with the
// mask is 0x1F | 0x200 | 0x8000 = 0x821F.
static u16 pixel(int red, int green, int blue, bool mask = false) { return static_cast<u16>(red | green << 5 | blue << 10 | (mask ? 0x8000 : 0)); }

// Pages begin every 64 words, so page 8 is column 8 * 64 = 512, page 9 is 576 and page 10 is 640.
// The palette word holds row 480 from bit 6 upwards.
enum { kPalette4Page = 8, kPalette8Page = 9, kDirectPage = 10, kPaletteWord = 480 << 6 };
// Rings count 0 to 7 from the centre outwards. Texel (0, 15) has ring 15 / 2 = 7 and gets 3 + 0 +
// 2 = 5, which is blue in the palette.
static int colourIndex(int x, int y) {
    const int ring = std::max(std::abs(2 * x - 15), std::abs(2 * y - 15)) / 2;
    return ring < 2 ? 0 : ring < 5 ? 1 + (x > 7) : 3 + (x > 7) + 2 * (y > 7);
}
// The same picture with 4, 8 and 15 bits per texel: a hole in the middle, a half transparent ring, and colours around.
static void loadTextures() {
    const u16 palette[16] = {0, pixel(31, 31, 31, true), pixel(31, 16, 0, true), pixel(31, 0, 0), pixel(0, 31, 0), pixel(0, 0, 31), pixel(31, 31, 0)};
    Vram_LoadImage({0, 480, 16, 1}, palette);
    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 16; ++x) {
            const int i = colourIndex(x, y);
            // Four indices share a word, the leftmost in the lowest bits: x = 5 goes to word 513,
            // shifted by 4. ORing the same picture in again changes nothing.
            g_vramMirror[y][512 + x / 4] |= static_cast<u16>(i << x % 4 * 4);
            g_vramMirror[y][576 + x / 2] |= static_cast<u16>(i << x % 2 * 8);
            g_vramMirror[y][640 + x] = palette[i];
        }
    // The loop writes to the mirror directly, so the change must be queued by hand. Columns 512 to
    // 767 cover all three pictures.
    Vram_QueueDirtyRect(512, 0, 256, 16);
}

class Blending : public Stage {
protected:
    void SetUp() override {
        Stage::SetUp();
        showDisplay(0, 0, kWidth, kHeight, {0, 0, 0});
        loadTextures();
        Frame_BeginOnce();
    }
    DrawSplit& texturedSplit(BlendMode blend) {
        DrawSplit& s = split(blend);
        s.texture = Renderer_VramTexture();
        s.vramSampled = true;
        // In a blending texture, texels with the top bit blend and the others stay opaque, so one
        // split needs two passes.
        s.twoPass = blend != BlendMode::Opaque;
        return s;
    }
};

// Each blend mode has a column. The stripes show what is behind the shapes.
TEST_F(Blending, EveryModeAndKindOnOneSheet) {
    split();
    for (int i = 0; i < 10; ++i) quad(static_cast<float>(16 * i), 0, 8, kHeight, {static_cast<u8>(i * 24), 120, static_cast<u8>(240 - i * 24)});
    for (int mode = 0; mode < static_cast<int>(BlendMode::Count); ++mode) {
        const float x = static_cast<float>(mode * 32 + 2);
        const BlendMode blend = static_cast<BlendMode>(mode);
        split(blend);
        quad(x, 2, 26, 18, {160, 80, 40});
        triangle({{x, 24}, {x + 26, 24}, {x + 13, 42}}, {{255, 0, 0}, {0, 255, 0}, {0, 0, 255}});
        const TextureUse textures[] = {{TextureKind::Palette4, kPalette4Page, kPaletteWord, 0, 0, 16, 16},
                                       {TextureKind::Palette8, kPalette8Page, kPaletteWord, 0, 0, 16, 16},
                                       {TextureKind::Direct15, kDirectPage, 0, 0, 0, 16, 16}};
        // two blend modes are enough to show all kinds of texture
        for (int i = 0; i < (mode < 2 ? 3 : 1); ++i) {
            // `texturedQuad` stores its kind in the last split, so each kind of texture needs a
            // split of its own.
            texturedSplit(blend);
            texturedQuad(x + 5, static_cast<float>(48 + 24 * i), 16, 16, textures[i]);
        }
    }
    flush();
    expectPicture(Capture_ReadScene(), "blend_modes", 4);
}

static void expectColour(Colour got, Colour wanted, const char* what) {
    EXPECT_NEAR(got.red, wanted.red, 1) << what;
    EXPECT_NEAR(got.green, wanted.green, 1) << what;
    EXPECT_NEAR(got.blue, wanted.blue, 1) << what;
}

// With B behind and F in front, average is (B + F) / 2, add is B + F, subtract is B - F and
// quarter is B + F / 4, cut to 0 to 255. Red has B = 100 and F = 200: 150, 300 cut to 255, -100
// cut to 0, and 150.
TEST_F(Blending, FollowsTheConsolesFormulas) {
    struct Case {
        const char* name;
        BlendMode mode;
        Colour wanted;
    };
    const Case cases[] = {{"opaque", BlendMode::Opaque, {200, 40, 80}},
                          {"average", BlendMode::Average, {150, 70, 140}},
                          {"add", BlendMode::Add, {255, 140, 255}},
                          {"subtract", BlendMode::Subtract, {0, 60, 120}},
                          {"quarter", BlendMode::AddQuarter, {150, 110, 220}}};
    for (const Case& c : cases) {
        // Paints the background anew, so that no case blends with the result of the one before.
        split();
        quad(0, 0, 8, 8, {100, 100, 200});
        split(c.mode);
        quad(0, 0, 8, 8, {200, 40, 80});
        flush();
        expectColour(pixelOf(Capture_ReadScene(), 4, 4), c.wanted, c.name);
    }
}

TEST_F(Blending, MarkedPixelsStayAndDepthDecides) {
    split().stencilWrite = 1;
    quad(0, 0, 8, 8, {255, 0, 0});
    // This split has no stencil write and covers both halves, but the marked left half must stay
    // red.
    split();
    quad(0, 0, 16, 8, {0, 255, 0});
    // The smaller depth is nearer: 200 loses against the blue quad's 100, and 50 wins.
    split().depth = DepthMode::TestWrite;
    quad(0, 16, 16, 16, {0, 0, 255}, 100);
    quad(0, 16, 8, 16, {255, 255, 0}, 200);  // behind the blue quad
    quad(8, 16, 8, 16, {255, 255, 255}, 50);
    flush();
    const CapturedPicture picture = Capture_ReadScene();
    expectColour(pixelOf(picture, 4, 4), {255, 0, 0}, "marked");
    expectColour(pixelOf(picture, 12, 4), {0, 255, 0}, "not marked");
    expectColour(pixelOf(picture, 4, 20), {0, 0, 255}, "hidden");
    expectColour(pixelOf(picture, 12, 20), {255, 255, 255}, "in front");
}

TEST_F(Blending, DepthComesFirstWhereAsked) {
    DrawSplit& first = split();
    first.depth = DepthMode::TestWrite;
    first.prePass = true;
    quad(0, 0, 16, 16, {255, 0, 0}, 100);
    // This is a copy, made before the quad is added, so its vertex count has to be fetched from
    // `splits` afterwards. The reference `first` must not be used from here on, as the vector may
    // have moved.
    DrawSplit behind = split();
    behind.depth = DepthMode::TestWrite;
    quad(0, 0, 32, 16, {0, 255, 0}, 120);
    behind.vertexCount = splits.back().vertexCount;
    const DrawSplit front = splits.front();
    NativeRenderer_UpdateVertexBuffer(vertices.data(), static_cast<int>(vertices.size()));
    DrawSplit_Draw(front, DrawPass::DepthFirst);
    expectColour(pixelOf(Capture_ReadScene(), 4, 4), {0, 0, 0}, "depth alone");
    DrawSplit_Draw(behind, DrawPass::Normal);
    expectColour(pixelOf(Capture_ReadScene(), 4, 4), {0, 0, 0}, "hidden by a depth without colour");
    expectColour(pixelOf(Capture_ReadScene(), 20, 4), {0, 255, 0}, "beside it");
    // The quad now meets its own depth of 100 from the first pass, so an equal depth must pass the
    // test.
    DrawSplit_Draw(front, DrawPass::Normal);
    expectColour(pixelOf(Capture_ReadScene(), 4, 4), {255, 0, 0}, "its colour at last");
}

TEST_F(Blending, VerticesTintDitherAndSmooth) {
    split();
    quad(0, 0, 8, 8, {100, 100, 100});
    for (RenderVertex& v : vertices) v.recolourTag = 3;  // tint 3: green in full strength
    quad(16, 0, 8, 8, {100, 100, 100});
    // Selects the second quad alone, since the first ends at x = 8 and later ones are not there
    // yet.
    for (RenderVertex& v : vertices) v.dither = v.x >= 16;
    texturedSplit(BlendMode::Opaque);
    texturedQuad(32, 0, 8, 8, {TextureKind::Direct15, kDirectPage, 0, 0, 0, 4, 4});
    texturedSplit(BlendMode::Opaque);
    // The top bit leaves the palette's place as it is but changes the colours: the corner texel is
    // red in the palette and must appear as cyan.
    texturedQuad(48, 0, 8, 8, {TextureKind::Palette4, kPalette4Page, static_cast<i16>(kPaletteWord | 0x8000), 0, 0, 8, 8});
    flush();
    CapturedPicture picture = Capture_ReadScene();
    expectColour(pixelOf(picture, 4, 4), {68, 141, 59}, "tinted");
    expectColour(pixelOf(picture, 16, 0), {96, 96, 96}, "dithered down");
    expectColour(pixelOf(picture, 19, 0), {103, 103, 103}, "dithered up");
    expectColour(pixelOf(picture, 48, 0), {75, 255, 255}, "cyan instead of red");

    // The texture is red on the left and green on the right; filtering must mix the colours where they meet.
    g_rendererOptions.textureFiltering = true;
    texturedSplit(BlendMode::Opaque);
    // Two pixels show one texel. Pixel 14 has its centre at 14.5 / 2 = 7.25, so it takes three
    // quarters of texel 7, red, and one quarter of texel 8, green. Row 1 has the same colours
    // there, so mixing rows doesn't matter.
    texturedQuad(64, 0, 32, 2, {TextureKind::Direct15, kDirectPage, 0, 0, 0, 16, 1});
    flush();
    picture = Capture_ReadScene();
    expectColour(pixelOf(picture, 64 + 14, 0), {187, 62, 0}, "a quarter of the way");
    expectColour(pixelOf(picture, 64 + 15, 0), {62, 187, 0}, "three quarters of the way");
}

TEST_F(Blending, DrawsIntoVideoMemoryAndReadsItAsATexture) {
    DrawSplit& area = split();
    area.drawsToDisplay = false;
    // The quads below count from this corner, which is also where page 11 begins: 11 * 64 = 704.
    area.target = {704, 0, 32, 32};
    area.maskSet = true;
    quad(0, 0, 32, 16, {248, 0, 0});
    quad(0, 16, 32, 16, {0, 248, 0});
    texturedSplit(BlendMode::Opaque);
    texturedQuad(40, 40, 32, 32, {TextureKind::Direct15, 11, 0, 0, 0, 32, 32});
    flush();
    const CapturedPicture picture = Capture_ReadScene();
    expectColour(pixelOf(picture, 50, 45), {249, 0, 0}, "upper half");
    expectColour(pixelOf(picture, 50, 65), {0, 249, 0}, "lower half");
    u16 corner[2];
    // Rows 15 and 16 are the last red and the first green one, so a picture stored upside down
    // would fail here. 248 becomes 248 / 8 = 31, and `maskSet` adds the top bit.
    Vram_ReadRect(corner, 704, 15, 1, 2);
    EXPECT_EQ(corner[0], pixel(31, 0, 0, true));
    EXPECT_EQ(corner[1], pixel(0, 31, 0, true));
}

TEST_F(Blending, ClipsToTheDrawArea) {
    DrawSplit& clipped = split();
    clipped.target = {10, 20, 30, 40};
    quad(0, 0, kWidth, kHeight, {255, 255, 255});
    flush();
    const CapturedPicture picture = Capture_ReadScene();
    // The area covers columns 10 to 39 and rows 20 to 59. These are two of its corners and one
    // pixel just beyond each edge.
    const int inside[][2] = {{10, 20}, {39, 59}}, outside[][2] = {{9, 20}, {10, 19}, {40, 59}, {39, 60}};
    for (const auto& at : inside) EXPECT_EQ(pixelOf(picture, at[0], at[1]).red, 255) << at[0];
    for (const auto& at : outside) EXPECT_EQ(pixelOf(picture, at[0], at[1]).red, 0) << at[0];
}
