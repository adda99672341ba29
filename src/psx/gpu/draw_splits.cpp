/*
 * Collects primitives into a batch of splits, which are runs of vertices that share one drawing
 * state, and draws them together. `Gpu_BeginSplit` runs before a primitive's vertices are counted
 * and either continues the last split or opens a new one. `DrawPendingSplits` closes the last
 * split, uploads the vertices, draws through `Splits_Draw` and empties the batch. The parser's
 * state in `g_packet` and the environment in `g_gpuState` decide each split's state, so both must
 * be set before the primitive begins.
 */
#include "psx/gpu/draw_splits.h"

#include "core/dev_switches.h"
#include "core/log.h"
#include "core/perf.h"
#include "psx/gpu/gpu_state.h"
#include "psx/gpu/texture_page.h"
#include "psx/gte/gte.h"
#include "renderer/extra_page.h"
#include "renderer/renderer.h"
#include "renderer/vram.h"

#include <algorithm>
#include <cstring>
#include <tuple>

DrawBatch g_batch;
PacketState g_packet;
PolygonInspector g_polygonInspector;

void Input_PumpEvents();  // handles the window's events; defined in app/input_events.cpp

namespace {
// A texture of 0 means that there is no replacement, and video memory is used as usual.
struct {
    TextureSource c;
    u32 vramSubstitute;
} s_sources;

bool s_drawAreaStored;  // true: video memory has a copy of the draw area, for primitives that use the area as a texture

// Batches that were drawn in parts, because the table of splits was full. `splits`, `parts`: of the current batch; `batches`: since the last report.
struct {
    i32 splits, parts;
    i32 largestSplits, largestParts, batches;
    bool reported;
} s_overflow;
constexpr i32 BatchesPerReport = 600;

VramRect rectOf(const i16 (&r)[4]) {  // copied in one piece, since this runs for every primitive
    VramRect rect;
    std::memcpy(&rect, r, sizeof rect);
    return rect;
}

void storeDrawArea() {
    // Waiting primitives must be drawn first, or the copy would lack them.
    DrawPendingSplits(0);
    if (g_renderer.glReady) Scene_WriteToVram(rectOf(g_gpuState.draw.clip));
    // Has to come after `DrawPendingSplits`, whose batch reset clears the flag.
    s_drawAreaStored = true;
}

const TextureSource* directSource(u16 page) {
    const bool isRouted = TexPage::source(page) == TexPage::SourceA && TexPage::tag(page) == 15;
    return isRouted && s_sources.c.texture ? &s_sources.c : nullptr;
}

i32 textureWindow(const i16 (&window)[4]) { return window[2] | window[3] << 5 | window[0] << 10 | window[1] << 15; }

void chooseTexture(DrawSplit& split, u16 page) {
    const TextureSource* direct = g_packet.texture.texture ? &g_packet.texture : directSource(page);
    // The packet's own texture comes first, then the one set for the page, then video memory. The
    // first two return early, so they get no texture window and no second pass.
    if (direct) {
        split.kind = TextureKind::Plain;
        split.texture = direct->texture;
        split.textureWidth = direct->width;
        split.textureHeight = direct->height;
        return;
    }
    const bool substituted = TexPage::source(page) == TexPage::SourceD && s_sources.vramSubstitute;
    split.texture = substituted ? s_sources.vramSubstitute : Renderer_VramTexture();
    split.vramSampled = true;
    split.textureWindow = textureWindow(g_gpuState.draw.texWindow);
    // Texels in video memory say one by one whether they blend, so a blended primitive needs one
    // pass for its opaque texels and one for the others.
    split.twoPass = split.blend != BlendMode::Opaque;
}

DepthMode depthMode() {
    const PacketPlace& place = g_packet.place;
    const bool precise = PgeoMode == 2 && !Dev_NoLevelDepth();
    if (!precise || !(place.inBuffer || place.preciseOutside)) return DepthMode::Off;
    return place.depthReadOnly ? DepthMode::Test : DepthMode::TestWrite;
}

DrawSplit stateOfPrimitive(bool semiTransparent, bool textured) {
    const DrawEnv& environment = g_gpuState.draw;
    const u16 page = environment.texturePage;
    const PacketPlace& place = g_packet.place;
    // In this mode, blend mode 3 in the buffer is drawn as opaque, even if the packet asks for
    // blending.
    const bool opaquePage = g_gpuState.altMode && place.inBuffer && TexPage::blend(page) == 3;
    DrawSplit split = {};
    split.target = rectOf(environment.clip);
    split.display = rectOf(g_gpuState.display.display);
    split.drawsToDisplay = environment.drawToDisplay;
    // Page mode 0 becomes `BlendMode` 1, and so on. This must precede `chooseTexture`, which reads
    // the blend mode to decide on two passes.
    if (semiTransparent && !opaquePage) split.blend = BlendMode(1 + TexPage::blend(page));
    split.kind = TexPage::kind(page);
    split.texture = Renderer_WhiteTexture();
    if (textured) chooseTexture(split, page);
    split.stencilWrite = g_packet.stencil;
    split.maskSet = g_gpuState.maskSet;
    split.depth = depthMode();
    split.inBuffer = place.inBuffer;
    // Needs both the blend mode and the depth mode from above. Such a split tests depth without
    // writing it, so `Splits_Draw` can hold it back until the surfaces behind it are there.
    split.deferred = split.blend != BlendMode::Opaque && split.depth == DepthMode::Test;
    split.flushPoint = place.flushPoint;
    split.outlines = g_packet.outlines;
    split.label = g_packet.label;
    return split;
}

bool canJoin(const DrawSplit& current, const DrawSplit& next) {
    const auto state = [](const DrawSplit& s) {
        return std::tie(s.blend, s.kind, s.texture, s.textureWindow, s.stencilWrite, s.vramSampled, s.maskSet, s.depth, s.deferred, s.inBuffer, s.prePass,
                        s.outlines, s.flushPoint, s.target, s.drawsToDisplay, s.label);
    };
    // A two-pass split draws all its opaque texels first, so a second primitive in it could be covered wrongly.
    return !current.twoPass && !current.redrawReadOnly && state(current) == state(next);
}

// The split's vertices aren't in the batch yet, so it starts at the current end with a count of 0;
// `Split_Close` fills in the count.
void openSplit(const DrawSplit& state) {
    DrawSplit& split = g_batch.split[g_batch.splitCount++];
    split = state;
    split.firstVertex = g_batch.vertexCount;
    split.vertexCount = 0;
}

// Empties the table in the middle of a batch. The split count is added up before the reset loses
// it, and the label and the stored flag are put back because the primitive about to begin still
// needs them.
void drawFullTable() {
    s_overflow.splits += g_batch.splitCount;
    ++s_overflow.parts;
    const char* const label = g_packet.label;
    const bool stored = s_drawAreaStored;
    DrawPendingSplits(1);
    g_packet.label = label;
    s_drawAreaStored = stored;
}

void reportDropped() {
    if (!g_batch.droppedPrimitives) return;
    NativeLog_PrintError("[VEK GPU] [%s] - vertex buffer full (%u vertices): dropped %d primitives (%d vertices); this batch needed %d\n", "DrawPendingSplits",
                         unsigned(kMaxBatchVertices), g_batch.droppedPrimitives, g_batch.droppedVertices, g_batch.droppedVertices + g_batch.vertexCount);
    g_batch.droppedPrimitives = g_batch.droppedVertices = 0;
}

void reportFullTable() {
    auto& o = s_overflow;
    if (!o.parts) return;
    ++o.batches;
    o.largestSplits = std::max(o.largestSplits, o.splits + g_batch.splitCount);
    // `parts` counts only the early draws, so the final draw adds one: a table that filled up
    // twice makes 3 parts.
    o.largestParts = std::max(o.largestParts, o.parts + 1);
    o.splits = o.parts = 0;
    // The first overflow is reported at once, later ones only after 600 more batches that
    // overflowed.
    if (o.reported && o.batches < BatchesPerReport) return;
    o.reported = true;
    NativeLog_PrintError(
        "[VEK GPU] [%s] - draw split table full (%d splits): %d batches drawn in parts since the last report, largest needed %d splits in %d parts\n",
        "DrawPendingSplits", kMaxBatchSplits, o.batches, o.largestSplits, o.largestParts);
    o.batches = 0;
}

void inspectPolygon() {
    if (!g_polygonInspector.on) return;
    Input_PumpEvents();  // handles the keys Up and Down, which choose the polygon
    const i32 first = g_polygonInspector.polygon * 3;
    // Polygon 2 has vertices 6 to 8. The chosen number can lie outside the current batch, so it is
    // checked before use.
    if (first < 0 || first + 3 > g_batch.vertexCount) return;
    NativeLog_Print("[VEK GPU] ==== POLYGON: %d\n", g_polygonInspector.polygon);
    for (RenderVertex* v = &g_batch.vertex[first]; v < &g_batch.vertex[first + 3]; ++v) {
        v->red = 255;
        v->green = v->blue = 0;
        NativeLog_Print("[VEK GPU] X: %.2f Y: %.2f W: %.2f\n", double(v->x), double(v->y), double(v->depth));
        NativeLog_Print("[VEK GPU] U: %d V: %d TP: %d CLT: %d\n", v->u, v->v, v->page, v->palette);
    }
}
}  // namespace

// Successive primitives that read the draw area share one stored copy of it. Any other primitive
// may change the area, so it clears the flag and the next reader stores a new copy.
void Gpu_BeginSplit(bool semiTransparent, bool textured, bool readsDrawArea) {
    if (!textured || !readsDrawArea)
        s_drawAreaStored = false;
    else if (!s_drawAreaStored)
        storeDrawArea();

    const DrawSplit next = stateOfPrimitive(semiTransparent, textured);
    if (g_batch.splitCount && canJoin(g_batch.split[g_batch.splitCount - 1], next)) return;
    Split_Close();
    // Keeps one slot free, which `Split_BreakForDepthless` may need for the same primitive without
    // drawing the table first.
    if (g_batch.splitCount >= kMaxBatchSplits - 1) drawFullTable();
    openSplit(next);
}

// Call it when the primitive's first vertex is written but `vertexCount` hasn't moved past it,
// since that vertex is the one tested. A depth of 0 or less can't be written to the depth buffer,
// so the primitive moves to a split of its own with the same state but another depth mode.
void Split_BreakForDepthless() {
    if (!g_batch.splitCount || g_batch.splitCount == kMaxBatchSplits) return;
    DrawSplit split = g_batch.split[g_batch.splitCount - 1];
    if (split.depth != DepthMode::TestWrite || g_batch.vertex[g_batch.vertexCount].depth > 0) return;
    Split_Close();
    split.depth = g_gpuState.altMode && g_packet.place.inBuffer ? DepthMode::Always : DepthMode::Off;
    split.prePass = split.redrawReadOnly = false;
    openSplit(split);
}

// The count is worked out from the start of the split, so closing twice does no harm.
void Split_Close() {
    if (!g_batch.splitCount) return;
    DrawSplit& split = g_batch.split[g_batch.splitCount - 1];
    split.vertexCount = g_batch.vertexCount - split.firstVertex;
}

// Draws the depth-first passes of all splits, then the splits in order, holding back deferred
// ones. With split 0 deferred, split 1 opaque and the last in the buffer, and split 2 outside it,
// the order is 1, 0, 2.
void Splits_Draw(const DrawSplit* splits, int count, void (*draw)(const DrawSplit&, DrawPass)) {
    int lastInBuffer = -1;
    for (int i = 0; i < count; ++i) {
        if (splits[i].prePass) draw(splits[i], DrawPass::DepthFirst);
        if (splits[i].inBuffer) lastInBuffer = i;
    }
    int runStart = 0;
    // `runStart` keeps its place between calls, so a split is finished once at most.
    const auto finishRun = [&](int end) {
        for (; runStart < end; ++runStart) {
            if (splits[runStart].deferred) draw(splits[runStart], DrawPass::Normal);
            if (splits[runStart].redrawReadOnly) draw(splits[runStart], DrawPass::OverDepth);
        }
    };
    for (int i = 0; i < count; ++i) {
        // Held-back splits from before a flush point are drawn here, ahead of split `i` and what
        // follows it.
        if (splits[i].flushPoint && i < lastInBuffer) finishRun(i);
        if (!splits[i].deferred) draw(splits[i], DrawPass::Normal);
        if (i == lastInBuffer) finishRun(i + 1);
    }
}

void DrawPendingSplits(int midBatch) {
    const PerfSection section(PerfSlot::DrawAllSplits);
    // The order matters: uploads must reach the texture before it is sampled, the inspector must
    // colour its vertices before they are uploaded, and the reports need counts that the reset at
    // the end clears.
    VramTexture_FlushUploads();
    inspectPolygon();
    reportDropped();
    // A draw in the middle of a batch mustn't end the overflow tally, which is kept for the batch
    // as a whole.
    if (!midBatch) reportFullTable();
    Split_Close();
    if (g_batch.splitCount && g_renderer.glReady && Dev_FrameIsSeen()) {
        NativeRenderer_UpdateVertexBuffer(g_batch.vertex, g_batch.vertexCount);
        Splits_Draw(g_batch.split, g_batch.splitCount, DrawSplit_Draw);
        Draw_SetDepthMode(DepthMode::Off);
        Area_EndFrame();
    }
    // Runs even if nothing was drawn, so a batch is dropped when there is no renderer or the frame
    // isn't seen.
    Gpu_ResetBatch();
}

// Also clears the label and the stored flag, so a caller that goes on with the same primitive has
// to save them.
void Gpu_ResetBatch() {
    g_batch.vertexCount = g_batch.splitCount = 0;
    g_packet.label = nullptr;
    s_drawAreaStored = false;
}

void Gpu_SetTextureSourceC(u32 texture, int width, int height) { s_sources.c = {texture, i16(width), i16(height)}; }
bool Gpu_LoadExtraPicture(const VramRect& rect, const u16* texels) {
    const u32 texture = ExtraPage_Load(rect, texels);
    // If loading fails, the previous picture stays in use and the result is false.
    if (texture) s_sources.vramSubstitute = texture;
    return texture;
}
