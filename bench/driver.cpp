// Measures what a frame costs in the graphics driver.
#include "core/window_view.h"
#include "renderer/draw.h"
#include "renderer/gl.h"
#include "renderer/render_target.h"
#include "renderer/renderer.h"
#include "renderer/vram.h"
#include "renderer/window.h"

#include <SDL3/SDL.h>
#include <benchmark/benchmark.h>
#include <vector>

namespace {
constexpr VramRect Display = {0, 0, 512, 216};

// Collects vertices in one list and the draws that use them in another. `open` must come before
// the first `triangle`, because a triangle is counted in the last split.
struct Picture {
    std::vector<RenderVertex> vertices;
    std::vector<DrawSplit> splits;

    void triangle(i16 x, i16 y, i16 size, u8 multiplier) {
        // Corner 0 is the right angle at (x, y), corner 1 lies `size` to the right and corner 2
        // `size` below. The texture coordinates run from 0 to 255 along the same two sides,
        // whatever the size.
        for (const int i : {0, 1, 2}) {
            RenderVertex& v = vertices.emplace_back();
            v.page = 8;
            v.multiplier = multiplier;
            v.dither = 1;
            v.red = v.green = v.blue = 64;
            v.x = float(x + (i == 1 ? size : 0));
            v.y = float(y + (i == 2 ? size : 0));
            v.u = i == 1 ? 255 : 0;
            v.v = i == 2 ? 255 : 0;
        }
        splits.back().vertexCount += 3;
    }

    void open(BlendMode blend, TextureKind kind, u32 texture) {
        DrawSplit& split = splits.emplace_back();
        split.target = split.display = Display;
        split.drawsToDisplay = true;
        split.blend = blend;
        split.kind = kind;
        split.texture = texture;
        // A split begins where the list ends now, so the ranges of the splits follow each other
        // without gaps.
        split.firstVertex = i32(vertices.size());
    }
};

// Adds triangles like those of a level, with about as many pixels as three whole pictures.
void addLevel(Picture& picture) {
    picture.open(BlendMode::Opaque, TextureKind::Palette4, Renderer_VramTexture());
    // Each layer has 216 / 24 = 9 rows of 22 triangles; the last column begins at x = 504 and runs
    // past the edge. Six layers make 1,188 triangles of about 288 pixels each, some 342,000
    // against 110,592 in one picture. All of them share one split.
    for (int layer = 0; layer < 6; ++layer)
        for (i16 y = 0; y < Display.height; y += 24)
            for (i16 x = 0; x < Display.width; x += 24) picture.triangle(x, y, 24, 2);
}

// Adds each triangle twice: first to darken the picture, then to brighten it.
void addSeeThroughKart(Picture& picture, int triangles) {
    for (int i = 0; i < triangles; ++i)
        for (const BlendMode blend : {BlendMode::Subtract, BlendMode::Add}) {
            // The blend mode changes with every triangle, so each needs two splits of its own: 800
            // triangles make 1,600 draws.
            picture.open(blend, TextureKind::Palette4, Renderer_WhiteTexture());
            // Twenty triangles stand in a row, 5 pixels apart and 8 in size, so that neighbours
            // overlap. Number 25, for instance, stands at (225, 125).
            picture.triangle(i16(200 + i % 20 * 5), i16(120 + i / 20 * 5), 8, 1);
        }
}

bool openDriver() {
    // SDL reads this hint when video starts, so it has to be set before SDL_Init.
    SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen");
    if (!SDL_Init(SDL_INIT_VIDEO) || !NativeRenderer_InitialiseRender("bench", 800, 600, false)) return false;
    Renderer_CreateResources();
    RenderTarget_Resize(g_targets.scene, Display.width, Display.height);
    const std::vector<u16> pixels(256 * 256, 0x1234);
    // Texture page 8 of the vertices begins at x = 8 * 64 = 512 in video memory, which is where
    // this image goes.
    Vram_LoadImage({512, 0, 256, 256}, pixels.data());
    return true;
}

void drawByDriver(benchmark::State& state) {
    if (!openDriver()) return state.SkipWithError("no OpenGL here");
    Picture picture;
    addLevel(picture);
    addSeeThroughKart(picture, int(state.range(0)));
    for (auto _ : state) {
        // Fills the target anew, so that blending starts from the same picture in each iteration.
        Target_FillFromVram(g_targets.scene, Display);
        // One upload serves all splits, which refer to it by `firstVertex`, so it must come before
        // the draws.
        NativeRenderer_UpdateVertexBuffer(picture.vertices.data(), int(picture.vertices.size()));
        for (const DrawSplit& split : picture.splits) DrawSplit_Draw(split, DrawPass::Normal);
        Area_EndFrame();
        u32 pixel;  // reading a pixel waits until the driver has drawn everything
        gl.ReadPixels(0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &pixel);
    }
    Window_Close();
    SDL_Quit();
}
}  // namespace
// The argument is the number of see-through triangles. Processor time is taken for the whole
// process, so that work on the driver's own threads counts too.
BENCHMARK(drawByDriver)->ArgName("see-through")->Arg(0)->Arg(200)->Arg(800)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
