// Tests what the program draws over the game's picture.
#include "core/text_input.h"
#include "renderer/canvas.h"
#include "renderer/overlays.h"
#include "renderer/pad_picture.h"
#include "tests/renderer/stage.h"
#include <cstring>

// Checks the canvas that lies over the picture, first in memory and then in the window. The plain
// tests call the drawing functions and read `g_canvas` directly, without opening a window. The
// fixture's tests use Stage's window, present the canvas over a one-coloured picture and read the
// viewport back. The canvas is shared between tests, so a test that shows it also hides it at its
// end.
static u32 at(int x, int y) { return g_canvas.pixels[y * kCanvasWidth + x]; }

TEST(CanvasFont, HasABarAndNoBacktick) {
    const auto points = [](u8 character) {
        int count = 0;
        for (int i = 0; i < CanvasFontColumns * CanvasFontRows; ++i) count += CanvasFont_Point(character, i % CanvasFontColumns, i / CanvasFontColumns);
        return count;
    };
    EXPECT_GT(points('|'), 0);
    EXPECT_EQ(points('`'), 0);
}

TEST(Canvas, ClipsAndMeasures) {
    Canvas_Show(nullptr);
    // Ten of the 20 columns and rows are cut off, which leaves 0 to 9.
    Overlay_FillRect(-10, -10, 20, 20, 1);
    EXPECT_EQ(at(9, 9), 1u);
    EXPECT_EQ(at(10, 9), 0u);
    // A line without length still gets its thickness: 4 around 100 covers 98 to 101.
    Overlay_DrawLine(100, 100, 100, 100, 2, 4);
    EXPECT_EQ(at(98, 98), 2u);
    EXPECT_EQ(at(101, 101), 2u);
    EXPECT_EQ(at(102, 101), 0u);
    const u32 image[4] = {0xFFFFFFFF, 0x00FFFFFF, 0x80FF8040, 0xFFFFFFFF};
    // Each source pixel becomes 2 x 2, and only the lower left one, 0x80FF8040, stays in view. The
    // tint multiplies byte by byte: 0x80 * 0xFF / 0xFF = 0x80, 0xFF * 0x80 / 0xFF = 0x80, 0x80 *
    // 0x80 / 0xFF = 0x40 and 0x40 * 0xFF / 0xFF = 0x40.
    Overlay_BlitImage(image, 2, 2, kCanvasWidth - 2, -2, 4, 4, 0xFF8080FF);  // crosses the right and the upper edge
    EXPECT_EQ(at(kCanvasWidth - 2, 0), 0x80804040u);
    EXPECT_EQ(Overlay_TextWidth("* A", 3, 30), 33 + 11 + Overlay_TextWidth("A", 1, 30));
    const int width = Overlay_TextWidth("A A A A I", 9, 30), last = width - Overlay_TextWidth("I", 1, 30);
    Overlay_DrawText("A A A A I", 0, 100, 30, 7, width);
    bool isWhole = false;
    // Row 115 is halfway down the text of height 30, and the columns are those of the last letter.
    for (int x = last; x < width; ++x) isWhole |= at(x, 115) != 0;
    EXPECT_TRUE(isWhole) << "a text as wide as its room keeps its last letter";
    EXPECT_LT(Overlay_TextWidth("A*A", 3, 30), 3 * 30);  // a "*" between letters is no button of the pad
    Canvas_Hide();
}

class Overlays : public Stage {};

TEST_F(Overlays, StandOverThePicture) {
    showDisplay(0, 0, 64, 48, {0, 0, 96});
    Capture_SetEnabled(true);
    Canvas_Show(nullptr);
    Overlay_FillRect(0, 0, 640, 400, 0xFF0000FF);
    Frame_BeginOnce();
    Present_Frame();
    CapturedPicture picture = Capture_ReadViewport();
    EXPECT_EQ(pixelOf(picture, 80, 60).red, 255);
    EXPECT_EQ(pixelOf(picture, 240, 60).red, 0);
    EXPECT_EQ(pixelOf(picture, 240, 60).blue, 96);

    // Mostly for checking by eye.
    std::memset(g_canvas.pixels, 0, sizeof g_canvas.pixels);
    Overlay_FillRect(16, 24, 1248, 744, 0xAC0A0500);
    Overlay_DrawRectFrame(16, 24, 1248, 744, 0xFFBEE870, 3);
    Overlay_DrawText("THE QUICK BROWN FOX JUMPS OVER THE LAZY DOG", 40, 45, 36, 0xFF18A1FF, 1200);
    Overlay_DrawText("0123456789 !\"#$%&'()+,-./:;<=>?@ [X] ^_ lower case", 40, 100, 36, 0xFFF5F5F5, 1200);
    Overlay_DrawText("* SEND   @ BACK   [ HINT   ^ SCROLL   small text at 20", 40, 160, 20, 0xFFF5F5F5, 1200);
    Present_Frame();
    Overlay_DrawMarkerBox(g_windowView.picture, 836, 470, 400, 400);
    picture = Capture_ReadViewport();
    EXPECT_GT(pixelOf(picture, 160, 120).red, 100);
    writeForLooking(picture, "overlays");
    Canvas_Hide();

    if (!std::getenv("VEK_TEST_PICTURES")) return;
    CapturedPicture canvas = {kCanvasWidth, kCanvasHeight, std::vector<u8>(sizeof g_canvas.pixels)};
    // The canvas begins with its top row, a captured picture with its bottom row, so the rows are
    // copied in reverse.
    for (int row = 0; row < kCanvasHeight; ++row)
        std::memcpy(&canvas.pixels[static_cast<std::size_t>(row) * kCanvasWidth * 4], &g_canvas.pixels[(kCanvasHeight - 1 - row) * kCanvasWidth],
                    kCanvasWidth * 4);
    writeForLooking(canvas, "canvas");
}

TEST_F(Overlays, FindTheTextFieldInTheWindow) {
    showDisplay(0, 0, 512, 216, {0, 0, 0});
    g_rendererOptions.aspect = 1;
    Present_ComputeViewport();  // the picture now has 320 x 180 pixels and begins in row 30
    PixelRect area;
    ASSERT_TRUE(TextInput_AreaToWindow({32, 161, 1000, 12}, area));
    // The scale is 320 / 512 = 180 / 216 = 0.625 across and 0.833 down. Left is 32 * 0.625 = 20,
    // and the width is cut to 512 - 32 = 480, which gives 300. The rows run from 30 + 134.2 to 30
    // + 144.2; rounded outwards, that is 164 to 175, a height of 11.
    EXPECT_EQ(area, (PixelRect{20, 164, 300, 11}));
    // Column 600 lies beyond the 512 columns shown, so nothing of the field is left.
    EXPECT_FALSE(TextInput_AreaToWindow({600, 10, 10, 10}, area));
}
