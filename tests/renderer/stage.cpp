/*
 * Gives each test a window of its own and collects shapes in two lists, one of vertices and one of
 * splits. `split` opens an entry that points to the end of the vertex list, and the shape
 * functions append vertices and raise the count of the last entry, so a split must exist before a
 * shape is added. `flush` uploads the vertices once, draws the splits in order and empties both
 * lists. The rest reads pixels from captured pictures and compares these with stored ones.
 */
#include "tests/renderer/stage.h"

#include "core/window_view.h"
#include "psx/gpu/gpu_state.h"
#include "renderer/bmp.h"
#include "renderer/gl.h"
#include "renderer/vram.h"
#include "renderer/window.h"
#include "tests/support/places.h"
#include <SDL3/SDL.h>
#include <algorithm>
#include <cstdlib>

#define STB_IMAGE_IMPLEMENTATION
#define STBI_ONLY_PNG
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wall"
#pragma GCC diagnostic ignored "-Wextra"
#include <stb/stb_image.h>
#pragma GCC diagnostic pop

constexpr int kWindowWidth = 320, kWindowHeight = 240;

void Stage::SetUp() {
    ASSERT_TRUE(SDL_Init(SDL_INIT_VIDEO)) << SDL_GetError();
    ASSERT_TRUE(NativeRenderer_InitialiseRender("renderer test", kWindowWidth, kWindowHeight, false));
    // Options and GPU state are globals that outlive a test, so they go back to their defaults
    // before the renderer's resources are created.
    g_rendererOptions = {};
    g_gpuState = {};
    Renderer_CreateResources();
}

void Stage::TearDown() {
    // Asks while the window and its OpenGL context still exist, and so catches an error left by an
    // earlier call in the test.
    EXPECT_EQ(gl.GetError(), static_cast<GLenum>(GL_NO_ERROR));
    Capture_SetEnabled(false);
    Frame_Done();
    Window_Close();
    g_rendererOptions = {};
    SDL_QuitSubSystem(SDL_INIT_VIDEO);  // not SDL_Quit, since an earlier test may have opened the sound
}

void Stage::showDisplay(int x, int y, int width, int height, Colour background) {
    const i16 area[4] = {static_cast<i16>(x), static_cast<i16>(y), static_cast<i16>(width), static_cast<i16>(height)};
    // `split` takes its target from `Display_Area`, so the display has to be set before splits are
    // opened.
    std::copy(area, area + 4, g_gpuState.display.display);
    g_gpuState.draw.clearBackground = 1;
    g_gpuState.draw.colour[0] = background.red;
    g_gpuState.draw.colour[1] = background.green;
    g_gpuState.draw.colour[2] = background.blue;
}

DrawSplit& Stage::split(BlendMode blend) {
    const VramRect display = Display_Area();
    DrawSplit next = {};
    next.target = next.display = display;
    next.drawsToDisplay = true;
    next.blend = blend;
    next.kind = TextureKind::Plain;
    next.texture = Renderer_WhiteTexture();
    // The splits share one vertex buffer, and each owns a continuous run of it. The count starts
    // at 0 and grows with the shapes.
    next.firstVertex = static_cast<i32>(vertices.size());
    splits.push_back(next);
    return splits.back();
}

// Does not raise the split's vertex count; the caller does that once its shape is complete.
RenderVertex& Stage::vertex(float x, float y, Colour colour, float depth) {
    RenderVertex v = {};
    v.x = x;
    v.y = y;
    v.depth = depth;
    v.multiplier = 1;
    v.red = colour.red;
    v.green = colour.green;
    v.blue = colour.blue;
    v.alpha = 255;
    vertices.push_back(v);
    return vertices.back();
}

void Stage::closeQuad(std::size_t first) {  // the vertices from `first` on are four corners in reading order, which become two triangles
    const std::vector<RenderVertex> corners(vertices.begin() + static_cast<std::ptrdiff_t>(first), vertices.end());
    vertices.resize(first);
    // Corners 1 and 2 are the shared diagonal. Four vertices become six, which is why the corners
    // are copied before the list is cut.
    for (int corner : {0, 1, 2, 1, 2, 3}) vertices.push_back(corners[static_cast<std::size_t>(corner)]);
    splits.back().vertexCount += 6;
}

void Stage::quad(float x, float y, float width, float height, Colour colour, float depth) {
    const std::size_t first = vertices.size();
    // Bit 0 of the corner means right and bit 1 means bottom, which gives the reading order that
    // `closeQuad` needs: corner 2 is the lower left one.
    for (int corner = 0; corner < 4; ++corner) vertex(x + (corner & 1 ? width : 0), y + (corner & 2 ? height : 0), colour, depth);
    closeQuad(first);
}

void Stage::texturedQuad(float x, float y, float width, float height, const TextureUse& texture, Colour colour) {
    const std::size_t first = vertices.size();
    splits.back().kind = texture.kind;
    for (int corner = 0; corner < 4; ++corner) {
        RenderVertex& v = vertex(x + (corner & 1 ? width : 0), y + (corner & 2 ? height : 0), colour, 0);
        v.page = texture.page;
        v.palette = texture.palette;
        // The right edge is the first column after the part shown. The sum must stay below 256, or
        // it wraps to 0 and the texture is mirrored.
        v.u = static_cast<u8>(texture.u + (corner & 1 ? texture.width : 0));
        v.v = static_cast<u8>(texture.v + (corner & 2 ? texture.height : 0));
        // Together with the default colour of 128, this gives a factor of 256 / 255, so the
        // texture keeps its colours almost exactly.
        v.multiplier = 2;
    }
    closeQuad(first);
}

void Stage::triangle(const float (&corners)[3][2], const Colour (&colours)[3]) {
    for (int i = 0; i < 3; ++i) vertex(corners[i][0], corners[i][1], colours[i], 0);
    splits.back().vertexCount += 3;
}

void Stage::flush() {
    // Pending changes of video memory come first, since the splits may use it as a texture.
    Vram_FlushIfPending();
    NativeRenderer_UpdateVertexBuffer(vertices.data(), static_cast<int>(vertices.size()));
    for (const DrawSplit& s : splits) DrawSplit_Draw(s, DrawPass::Normal);
    Area_EndFrame();
    vertices.clear();
    splits.clear();
}

Colour pixelOf(const CapturedPicture& picture, int x, int y) {
    // The bottom row is stored first, with four bytes per pixel: in a picture 48 high, y = 0 reads
    // stored row 47.
    const u8* p = &picture.pixels[static_cast<std::size_t>(((picture.height - 1 - y) * picture.width + x) * 4)];
    return {p[0], p[1], p[2]};
}

// Both pictures must have the same size. The reference starts with its top row and has three bytes
// per pixel, so only the captured side goes through `pixelOf`.
static int worstDifference(const CapturedPicture& picture, const u8* reference) {
    int worst = 0;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            const Colour c = pixelOf(picture, x, y);
            const u8* r = reference + (y * picture.width + x) * 3;
            worst = std::max({worst, std::abs(c.red - r[0]), std::abs(c.green - r[1]), std::abs(c.blue - r[2])});
        }
    return worst;
}

void writeForLooking(const CapturedPicture& picture, const std::string& name) {
    if (const char* folder = std::getenv("VEK_TEST_PICTURES"))
        Bmp_WriteRgb((std::string(folder) + "/" + name + ".bmp").c_str(), picture.pixels.data(), picture.width, picture.height);
}

void expectPicture(const CapturedPicture& picture, const std::string& name, int tolerance) {
    // Written before the comparison, so the picture is there even when its reference is missing.
    writeForLooking(picture, name);
    int width = 0, height = 0, channels = 0;
    const std::string path = Places_Source(("tests/renderer/pictures/" + name + ".png").c_str()).string();
    u8* reference = stbi_load(path.c_str(), &width, &height, &channels, 3);
    ASSERT_TRUE(reference) << path;
    const bool sameSize = width == picture.width && height == picture.height;
    EXPECT_TRUE(sameSize) << name << ": " << picture.width << " x " << picture.height;
    // With different sizes the comparison would read outside the reference, so it is left out, and
    // the check above reports the failure. Neither check returns early, so the reference is freed.
    EXPECT_LE(sameSize ? worstDifference(picture, reference) : 0, tolerance) << name;
    stbi_image_free(reference);
}
