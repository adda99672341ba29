// Tests how the game's picture gets into the window.
#include "core/window_view.h"
#include "psx/gpu/frame_end.h"
#include "psx/gpu/gpu_state.h"
#include "psx/gte/gte.h"
#include "renderer/passes.h"
#include "renderer/render_target.h"
#include "renderer/vram.h"
#include "renderer/window.h"
#include "tests/renderer/stage.h"
#include <SDL3/SDL.h>
#include <algorithm>

// Follows a small scene from drawing to the window, under changing filters, resolutions, aspects
// and swap modes. The fixture's `drawScene` sets the display, begins the frame and draws into it;
// the tests then present it and read back the viewport, the scene or video memory. Options are
// changed through the global `g_rendererOptions`, which Stage resets around each test. The display
// of 64 x 48 fits the 320 x 240 window exactly five times, and several expected values rest on
// that.
class Presentation : public Stage {
protected:
    // Slopes, thin lines and many colours show scaling and filters well.
    void drawScene() {
        showDisplay(0, 0, 64, 48, {32, 48, 96});
        Frame_BeginOnce();
        split();
        triangle({{2, 44}, {32, 4}, {62, 44}}, {{255, 32, 32}, {32, 255, 32}, {32, 32, 255}});
        for (int i = 0; i < 8; ++i) quad(static_cast<float>(4 + 8 * i), 2, 1, 12, {255, 255, 255});
        quad(22, 28, 20, 8, {255, 200, 40});
        flush();
    }
};

static CapturedPicture emptyPicture(int width, int height) { return {width, height, std::vector<u8>(static_cast<std::size_t>(width * height) * 4)}; }

// Shrinks by taking single pixels: from 320 to 32 columns, x = 3 reads column 30. Pixel rows are
// stored from the bottom up but `row` counts from the top, so in a sheet 48 high with cells of 24,
// row 0 fills pixel rows 24 to 47.
static void paste(CapturedPicture& sheet, const CapturedPicture& piece, int column, int row, int width, int height) {
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const std::size_t from = static_cast<std::size_t>((y * piece.height / height * piece.width + x * piece.width / width) * 4);
            const std::size_t to = static_cast<std::size_t>(((sheet.height - height * (row + 1) + y) * sheet.width + column * width + x) * 4);
            std::copy_n(&piece.pixels[from], 4, &sheet.pixels[to]);
        }
}

// Upper row: screen filters; lower row: colour filters. With VEK_TEST_PICTURES, a second sheet shows all pairs, for checking by eye.
TEST_F(Presentation, AllFiltersOnOneSheet) {
    constexpr int filters = static_cast<int>(ScreenFilter::Count), width = 32, height = 24, windowWidth = 320, windowHeight = 240;
    const bool look = std::getenv("VEK_TEST_PICTURES");
    // The large sheet is only needed for looking, and is a single pixel otherwise.
    CapturedPicture sheet = emptyPicture(filters * width, 2 * height), all = emptyPicture(look ? filters * windowWidth : 1, look ? filters * windowHeight : 1);
    Capture_SetEnabled(true);
    drawScene();
    for (int screen = 0; screen < filters; ++screen)
        for (int colour = 0; colour < filters; ++colour) {
            // The compared sheet needs only pairs in which one filter is 0. The pair 0, 0 goes
            // into both of its rows.
            if (screen && colour && !look) continue;
            g_rendererOptions.screenFilter = screen;
            g_rendererOptions.colourFilter = colour;
            Present_Frame();
            const CapturedPicture picture = Capture_ReadViewport();
            ASSERT_EQ(picture.width, windowWidth);
            if (!colour) paste(sheet, picture, screen, 0, width, height);
            if (!screen) paste(sheet, picture, colour, 1, width, height);
            if (look) paste(all, picture, screen, colour, windowWidth, windowHeight);
        }
    if (look) writeForLooking(all, "all_filters");
    expectPicture(sheet, "filters", 6);
}

TEST_F(Presentation, InnerResolutionChangesSharpnessAlone) {
    CapturedPicture pictures[5];
    for (int scale : {1, 2, 4, 7, 0}) {
        g_rendererOptions.renderScale = scale;
        drawScene();
        CapturedPicture picture = Capture_ReadScene();
        // scale 0: the window's resolution, 5 times the picture's; scales above 4 count as 4
        const int factor = scale == 0 ? 5 : std::min(scale, 4);
        EXPECT_EQ(picture.width, 64 * factor);
        EXPECT_EQ(picture.height, 48 * factor);
        // Stored by scale, so 7 has no place in the array; for it, the size alone is checked.
        if (scale < 5) pictures[scale] = std::move(picture);
        Frame_Done();
    }
    // These points lie within the background, the triangle, a thin line or the quad, because edges
    // do differ between resolutions.
    const int inside[][2] = {{1, 1}, {32, 32}, {12, 8}, {32, 22}, {60, 20}, {24, 34}};
    for (int scale : {2, 4})
        for (const auto& at : inside) {
            // Takes the middle of the enlarged pixel: at scale 4, column 12 covers 48 to 51 and 50
            // is read.
            const Colour small = pixelOf(pictures[1], at[0], at[1]), big = pixelOf(pictures[scale], at[0] * scale + scale / 2, at[1] * scale + scale / 2);
            EXPECT_NEAR(small.red, big.red, 8) << at[0];
            EXPECT_NEAR(small.green, big.green, 8) << at[0];
            EXPECT_NEAR(small.blue, big.blue, 8) << at[0];
        }
}

TEST_F(Presentation, PlacesThePictureInTheWindow) {
    struct Case {
        int width, height, aspect;
        PixelRect wanted;
    };
    // Aspect 0 is 4:3, so 1080 rows need 1440 columns and leave 240 on each side. Aspects 1, 2 and
    // 3 are 16:9, 16:10 and 64:27. An unknown one, 9, counts as 0: 50 * 4 / 3 is cut to 66, and
    // (1000 - 66) / 2 = 467.
    const Case cases[] = {{1920, 1080, 0, {240, 0, 1440, 1080}}, {1920, 1080, 1, {0, 0, 1920, 1080}}, {1920, 1080, 2, {96, 0, 1728, 1080}},
                          {1920, 1080, 3, {0, 135, 1920, 810}},  {640, 640, 0, {0, 80, 640, 480}},    {1000, 50, 9, {467, 0, 66, 50}}};
    SDL_Window* window = g_windowView.window;
    g_windowView.window = nullptr;  // without a window, the sizes set below count
    for (const Case& c : cases) {
        g_windowView.pixelWidth = c.width;
        g_windowView.pixelHeight = c.height;
        g_rendererOptions.aspect = c.aspect;
        Present_ComputeViewport();
        EXPECT_EQ(g_windowView.picture, c.wanted) << c.width << " x " << c.height << ", aspect " << c.aspect;
    }
    // The checks above don't leave the function when they fail, so the window is put back in any
    // case before `TearDown` closes it.
    g_windowView.window = window;
}

static std::vector<int> intervals;
static bool adaptive;

TEST_F(Presentation, FramesEndInTheWindowAndInVideoMemory) {
    g_setSwapInterval = [](int interval) {
        intervals.push_back(interval);
        return interval >= 0 || adaptive;
    };
    Window_SetSwapMode(2);
    // Mode 2 first asks for -1, adaptive sync, and falls back to 1 when that is refused.
    EXPECT_EQ(intervals, (std::vector{-1, 1}));
    Window_SetSwapMode(2);
    EXPECT_EQ(intervals.back(), 1);
    // Only one call was added, so the refused -1 is not tried again while the mode stays the same.
    EXPECT_EQ(intervals.size(), 3u);
    adaptive = true;
    // Changing to mode 0 and back makes mode 2 try -1 again, which now succeeds.
    Window_SetSwapMode(0);
    Window_SetSwapMode(2);
    EXPECT_EQ(intervals.back(), -1);
    g_setSwapInterval = SDL_GL_SetSwapInterval;

    g_rendererOptions.timingOverlay = true;
    Capture_SetEnabled(true);
    for (int scale : {1, 2}) {
        g_rendererOptions.renderScale = scale;
        g_rendererOptions.preciseGeometry = scale == 1 ? 3 : 4;  // mode 4 doesn't exist and must switch precise geometry off
        drawScene();
        Fps_Tick();
        EXPECT_FALSE(Frame_IsPending());
        EXPECT_EQ(PgeoMode, scale == 1 ? 3 : 0);
        u16 pixel;
        Vram_ReadRect(&pixel, 32, 32, 1, 1);
        // The quad's colour (255, 200, 40) in 5 bits each: 255 / 8 = 31, 200 / 8 = 25 and 40 / 8 =
        // 5.
        EXPECT_EQ(pixel, 31 | 25 << 5 | 5 << 10);
        // The window shows the picture five times as large, so pixel 32 covers 160 to 164 and 162
        // is its middle, whatever the inner resolution.
        const Colour shown = pixelOf(Capture_ReadViewport(), 162, 162);
        EXPECT_NEAR(shown.red, 255, 8);
        EXPECT_NEAR(shown.blue, 40, 8);
    }
    g_gpuState.draw.clearBackground = 0;
}
