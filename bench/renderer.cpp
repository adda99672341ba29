// Measures the renderer without a graphics driver: OpenGL's functions are replaced by empty ones.
#include "renderer/draw.h"
#include "renderer/gl.h"
#include "renderer/present.h"
#include "renderer/render_target.h"
#include "renderer/vram.h"
#include <benchmark/benchmark.h>
#include <vector>

// Deduces the return type and parameters from the function pointer itself. The lambda captures
// nothing, so it converts to such a pointer; `R()` gives zero or null, and also works for `void`.
template <class R, class... A> static void silence(R(GLAPIENTRY*& function)(A...)) {
    function = [](A...) GLAPIENTRY -> R { return R(); };
}

static void silenceAll() {
// The list macro applies this to the names in it, so a function added to the list is silenced as
// well.
#define VEK_GL_SILENCE(name) silence(gl.name);
    VEK_GL_FUNCTIONS(VEK_GL_SILENCE)
#undef VEK_GL_SILENCE
    g_targets.scene = {1, 1, 1, 512, 240};
}

static void drawFrame(benchmark::State& state) {
    silenceAll();
    constexpr int primitives = 20000, verticesEach = 6;
    const int splitCount = static_cast<int>(state.range(0));
    const std::vector<RenderVertex> vertices(primitives * verticesEach);
    std::vector<DrawSplit> splits(static_cast<std::size_t>(splitCount));
    for (std::size_t i = 0; i < splits.size(); ++i) {
        DrawSplit& s = splits[i];
        s.target = s.display = {0, 0, 512, 216};
        s.drawsToDisplay = true;
        s.texture = 1;
        // The pattern repeats after four splits: opaque and blended alternate, and the palette
        // kind changes after every two, so no two neighbours have the same state.
        s.blend = i & 1 ? BlendMode::Add : BlendMode::Opaque;
        s.kind = i & 2 ? TextureKind::Palette8 : TextureKind::Palette4;
        s.twoPass = i & 1;
        // 120,000 vertices are shared out: 600 for each of 200 splits, or 30 for each of 4,000.
        // Both divide evenly, so the two runs differ only in the number of splits.
        s.vertexCount = primitives * verticesEach / splitCount;
        s.firstVertex = static_cast<i32>(i) * s.vertexCount;
    }
    for (auto _ : state) {
        NativeRenderer_UpdateVertexBuffer(vertices.data(), static_cast<int>(vertices.size()));
        for (const DrawSplit& s : splits) DrawSplit_Draw(s, DrawPass::Normal);
        Area_EndFrame();
    }
}
BENCHMARK(drawFrame)->Arg(200)->Arg(4000)->Unit(benchmark::kMicrosecond);

static void moveWithinVram(benchmark::State& state) {
    silenceAll();
    for (auto _ : state) Vram_WriteRect(nullptr, 0, 0, 256, 256, 512, 0);
}
BENCHMARK(moveWithinVram)->Unit(benchmark::kMicrosecond);
