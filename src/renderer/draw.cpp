/*
 * Draws the splits of a frame with OpenGL. `NativeRenderer_UpdateVertexBuffer` uploads the
 * vertices, then `DrawSplit_Draw` picks target, program, clipping and depth for each split and
 * runs its passes. Splits for the display go to the scene; others go to an area target that is
 * filled from video memory and written back once another target is chosen or the frame ends.
 * `streams`, `program` and `area` carry the state between calls, so `Draw_Create` must run first
 * and `Area_EndFrame` after the last split.
 */
#include "renderer/draw.h"

#include "core/perf.h"
#include "core/window_view.h"
#include "renderer/gl.h"
#include "renderer/gl_state.h"
#include "renderer/passes.h"
#include "renderer/render_target.h"
#include "renderer/renderer.h"
#include "renderer/shader.h"
#include "renderer/vram.h"
#include <algorithm>
#include <cmath>

// Two vertex buffers take turns, so that an upload needn't wait until the previous vertices are drawn.
struct Stream {
    u32 vertexArray, buffer;
};
// While `active`, the area target holds the newest pixels of `rect`, and video memory lacks them
// until `Area_WriteBack`.
struct AreaDrawing {
    bool active;
    VramRect rect;
};
static Stream streams[2];
static int currentStream;
using DrawPrograms = DrawProgram[static_cast<int>(TextureKind::Count)];
static DrawPrograms programs[2];  // index 1: with texture filtering
// The program chosen last by `Draw_UseProgram`; the depth and pass values are set on it.
static DrawProgram* program = programs[0];
static AreaDrawing area;

static void createStream(Stream& stream) {
    struct Attribute {
        int slot, count;
        GLenum type;
        GLboolean normalised;
        std::size_t offset;
    };
    // Only the colour is normalised, so 255 arrives as 1.0. The others reach the shader as floats
    // with their whole values.
    static const Attribute attributes[] = {
        {kPosition, 3, GL_FLOAT, GL_FALSE, offsetof(RenderVertex, x)},         {kPageClut, 2, GL_SHORT, GL_FALSE, offsetof(RenderVertex, page)},
        {kTexcoord, 4, GL_UNSIGNED_BYTE, GL_FALSE, offsetof(RenderVertex, u)}, {kColour, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(RenderVertex, red)},
        {kExtra, 4, GL_BYTE, GL_FALSE, offsetof(RenderVertex, nudgeX)},        {kUvLimits, 4, GL_UNSIGNED_BYTE, GL_FALSE, offsetof(RenderVertex, minU)}};
    gl.GenVertexArrays(1, &stream.vertexArray);
    GlState_BindVertexArray(stream.vertexArray);
    gl.GenBuffers(1, &stream.buffer);
    // Must be bound before the attributes are described, since `VertexAttribPointer` stores the
    // buffer bound at that moment in the vertex array.
    gl.BindBuffer(GL_ARRAY_BUFFER, stream.buffer);
    // Reserves room for the largest batch, so an upload only has to replace contents.
    gl.BufferData(GL_ARRAY_BUFFER, kMaxBatchVertices * sizeof(RenderVertex), nullptr, GL_STREAM_DRAW);
    for (const Attribute& a : attributes) {
        gl.EnableVertexAttribArray(a.slot);
        gl.VertexAttribPointer(a.slot, a.count, a.type, a.normalised, sizeof(RenderVertex), reinterpret_cast<const void*>(a.offset));
    }
}

void Draw_Create() {
    for (const bool filtered : {false, true})
        for (int kind = 0; kind < static_cast<int>(TextureKind::Count); ++kind)
            DrawProgram_Build(programs[filtered][kind], Shader_DrawBody(static_cast<TextureKind>(kind), filtered).c_str());
    for (Stream& stream : streams) createStream(stream);
    area = {};
}

// Needs the OpenGL context to be alive still. The handles are zeroed, and OpenGL ignores the
// deletion of 0.
void Draw_Destroy() {
    for (Stream& stream : streams) {
        gl.DeleteVertexArrays(1, &stream.vertexArray);
        gl.DeleteBuffers(1, &stream.buffer);
        stream = {};
    }
    for (DrawPrograms& set : programs)
        for (DrawProgram& p : set) {
            gl.DeleteProgram(p.handle);
            p = {};
        }
}

void NativeRenderer_UpdateVertexBuffer(const RenderVertex* vertices, int count) {
    const PerfSection section(PerfSlot::RendererVertexUpload);
    if (count > kMaxBatchVertices) {
        Renderer_LogError("NativeRenderer_UpdateVertexBuffer", "MAX_VERTEX_BUFFER_SIZE reached, expect rendering errors");
        count = kMaxBatchVertices;
    }
    if (count < 1) return;
    // Switches only when there is something to upload; an empty batch leaves the last vertices
    // current. Splits index into the newest upload, so draw them before the next one.
    currentStream ^= 1;
    GlState_BindVertexArray(streams[currentStream].vertexArray);
    gl.BindBuffer(GL_ARRAY_BUFFER, streams[currentStream].buffer);
    gl.BufferSubData(GL_ARRAY_BUFFER, 0, static_cast<GLsizeiptr>(count * sizeof(RenderVertex)), vertices);
}

// Turns the part of `rect` inside `picture` into pixels of the target, measured from the bottom as
// OpenGL does. For a picture of 320 x 240 on 1280 x 960, the top left 160 x 120 becomes x 0, y
// 480, 640 x 480. Edges are rounded, not sizes, so that neighbours meet without a gap. Without an
// overlap a size is 0; the picture itself must not be empty.
PixelRect Picture_ToTarget(const VramRect& rect, const VramRect& picture, const RenderTarget& target) {
    const int left = std::max<int>(rect.x, picture.x) - picture.x, top = std::max<int>(rect.y, picture.y) - picture.y;
    const int right = std::min(rect.x + rect.width, picture.x + picture.width) - picture.x;
    const int bottom = std::min(rect.y + rect.height, picture.y + picture.height) - picture.y;
    const auto scaled = [](int value, int size, int of) { return static_cast<int>(std::lround(static_cast<double>(value) * size / of)); };
    const int x0 = scaled(left, target.width, picture.width), x1 = scaled(right, target.width, picture.width);
    const int y0 = scaled(picture.height - bottom, target.height, picture.height), y1 = scaled(picture.height - top, target.height, picture.height);
    return {x0, y0, std::max(x1 - x0, 0), std::max(y1 - y0, 0)};
}

void Target_WriteToVram(u32 texture, const VramRect& rect) {
    if (rect.empty()) return;
    // Waiting uploads go first, so that they can't land on top of the pixels written below.
    VramTexture_FlushUploads();
    VramTexture_BindTarget(rect);
    GlState_SetFlat();
    const PerfSection section(PerfSlot::RendererDrawTriangles);
    Pass_ToVramPixels(texture);
    Vram_MarkGpuWritten(rect.x, rect.y, rect.width, rect.height);
}

void Scene_WriteToVram(const VramRect& rect) {
    const PerfSection section(PerfSlot::FramebufferStore);
    if (!g_targets.scene.empty()) Target_WriteToVram(static_cast<u32>(g_targets.scene.texture), rect);
}

static void Area_WriteBack() { Target_WriteToVram(static_cast<u32>(g_targets.area.texture), area.rect); }

static void leaveArea() {
    if (area.active) Area_WriteBack();
    area.active = false;
}

// Gives the area up without writing it back: what was drawn there since it was selected is lost.
void Area_Drop() { area.active = false; }

static void Area_Select(const VramRect& rect, bool wanted) {
    // Returning to the scene stores the area first, so that later splits can sample it from video
    // memory.
    if (!wanted) return leaveArea();
    if (area.active && area.rect == rect) return;
    // All areas share one target, so the old pixels must be stored before it is resized and filled
    // again.
    leaveArea();
    RenderTarget_Resize(g_targets.area, rect.width, rect.height);
    area = {true, rect};
    Target_FillFromVram(g_targets.area, rect);
}

void Target_ClearDepth(const RenderTarget& target) {
    RenderTarget_Bind(target);
    // `gl.Clear` obeys the scissor box and the write masks, so the state has to be set before it.
    GlState_SetFlat();
    gl.Clear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void Target_FillFromVram(const RenderTarget& target, const VramRect& rect) {
    // Comes before the target is bound, because `Pass_FromVram` draws into whichever target is
    // bound then.
    Vram_FlushIfPending();
    Target_ClearDepth(target);
    Pass_FromVram(rect);
}

void Area_EndFrame() {
    leaveArea();
    if (g_renderer.wireframe) gl.PolygonMode(GL_FRONT_AND_BACK, GL_FILL);
    GlState_BindVertexArray(0);
}

void Draw_SetDepthMode(DepthMode mode) {
    // The value belongs to the current program, so call this after `Draw_UseProgram`. Modes such
    // as `TestWrite` and `DepthOnly` get -1.
    program->depthPull.set(mode == DepthMode::Test ? 0.02f : mode == DepthMode::Off ? 0.0f : -1.0f, 0);
    GlState_SetDepth(mode);
}

static void Draw_UseProgram(const DrawSplit& split) {
    // The white texture is a plain one, but the split's `kind` is still that of the texture page in use.
    const TextureKind kind = split.texture == Renderer_WhiteTexture() ? TextureKind::Plain : split.kind;
    program = &programs[g_rendererOptions.textureFiltering][static_cast<int>(kind)];
    GlState_UseProgram(program->handle);
    GlState_BindTexture(split.texture);
    program->bilinearFilter.set(g_rendererOptions.textureFiltering);
    program->disableDither.set(!g_rendererOptions.dithering);
    program->psxDrawMaskSet.set(split.maskSet);
    program->textureWindow.set(split.textureWindow);
    program->psxTextureOutputStp.set(split.vramSampled);
    // The size test also prevents a division by 0; a texture 256 wide gives steps of 1/256.
    if (kind == TextureKind::Plain && split.textureWidth > 0 && split.textureHeight > 0)
        program->texelSize.set(1.0f / static_cast<float>(split.textureWidth), 1.0f / static_cast<float>(split.textureHeight));
}

static bool covers(const VramRect& outer, const VramRect& inner) {
    return outer.x <= inner.x && outer.y <= inner.y && outer.x + outer.width >= inner.x + inner.width && outer.y + outer.height >= inner.y + inner.height;
}

static void Draw_SetScissor(const DrawSplit& split, const VramRect& picture) {
    // Splits drawn to an area need no clipping, as the target is exactly as large as their
    // rectangle. On the display, a split that covers the whole picture is clipped only if it asks
    // for it.
    const bool clips = split.drawsToDisplay && (split.displayAlwaysClip || !covers(split.target, picture));
    if (clips) {
        const PixelRect box = Picture_ToTarget(split.target, picture, g_targets.scene);
        GlState_SetScissorBox(box.x, box.y, box.width, box.height);
    }
    GlState_SetScissor(clips);
}

static void Draw_Triangles(const DrawSplit& split) {
    const PerfSection section(PerfSlot::RendererDrawTriangles);
    // Drops an incomplete triangle: 7 vertices draw 6.
    gl.DrawArrays(GL_TRIANGLES, split.firstVertex, split.vertexCount / 3 * 3);
}

static void drawPass(const DrawSplit& split, DepthMode depth, BlendMode blend, int semiTransparentPass) {
    Draw_SetDepthMode(depth);
    GlState_SetBlend(blend);
    program->psxSemiTransPass.set(semiTransparentPass);
    Draw_Triangles(split);
}

// These numbers go to the shader as `psxSemiTransPass`, so their order has to agree with it.
enum { kAllTexels, kOpaqueTexels, kSemiTransparentTexels };

static void drawSemiTransparentHalf(const DrawSplit& split, DepthMode depth) {
    // Semi-transparent texels must not write depth, or they would hide what is drawn behind them
    // later. This overrides the depth the caller passed.
    if (split.depth == DepthMode::TestWrite) depth = split.inBuffer ? DepthMode::Test : DepthMode::Off;
    drawPass(split, depth, split.blend, kSemiTransparentTexels);
}

// One texture can mix opaque and semi-transparent texels, and blending applies to a whole draw
// call, so such a split is drawn twice with different texels left out. `DepthFirst` lays down
// depth alone, and for a mixed split only that of its opaque texels.
static void drawPasses(const DrawSplit& split, DrawPass pass) {
    if (pass == DrawPass::DepthFirst) return drawPass(split, DepthMode::DepthOnly, BlendMode::Opaque, split.twoPass ? kOpaqueTexels : kAllTexels);
    if (pass == DrawPass::OverDepth) return drawSemiTransparentHalf(split, DepthMode::Test);
    // After a pre-pass the depth is already there, so testing is enough.
    const DepthMode depth = split.prePass ? DepthMode::Test : split.depth;
    if (!split.twoPass) return drawPass(split, depth, split.blend, kAllTexels);
    drawPass(split, depth, BlendMode::Opaque, kOpaqueTexels);
    // With `redrawReadOnly` the second half is left out here; `DrawPass::OverDepth` draws just
    // that half.
    if (!split.redrawReadOnly) drawSemiTransparentHalf(split, depth);
}

class DebugGroup {  // names a split in graphics debuggers
public:
    // `m_open` remembers whether a group was pushed, so that the destructor pops exactly that one.
    // Copying is forbidden, as a copy would pop it again.
    explicit DebugGroup(const char* label) : m_open(label && g_renderer.hasDebugGroups) {
        constexpr GLuint id = 0x8000;
        if (m_open) gl.PushDebugGroup(GL_DEBUG_SOURCE_APPLICATION, id, -1, label);
    }
    ~DebugGroup() {
        if (m_open) gl.PopDebugGroup();
    }
    DebugGroup(const DebugGroup&) = delete;
    DebugGroup& operator=(const DebugGroup&) = delete;

private:
    bool m_open;
};

void DrawSplit_Draw(const DrawSplit& split, DrawPass pass) {
    // An empty target draws nothing, but still sends a pending area back to video memory.
    if (split.target.empty()) return leaveArea();
    const DebugGroup group(split.label);
    // Has to come before the program, vertex array and scissor are set, because storing and
    // filling an area run passes with a state of their own.
    Area_Select(split.target, !split.drawsToDisplay);
    RenderTarget_Bind(area.active ? g_targets.area : g_targets.scene);
    GlState_BindVertexArray(streams[currentStream].vertexArray);

    // The picture is what the projection spans: the area's own rectangle, else the split's
    // display, else what the console shows now.
    const VramRect picture = area.active ? split.target : split.display.empty() ? Display_Area() : split.display;
    Draw_UseProgram(split);
    Draw_SetScissor(split, picture);
    GlState_SetStencil(split.stencilWrite ? StencilUse::Mark : StencilUse::Respect);
    DrawProgram_SetProjection(*program, picture.width, picture.height);
    if (split.outlines) gl.PolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    drawPasses(split, pass);
    // Line mode would otherwise stay on for the passes that copy whole pictures.
    if (split.outlines) gl.PolygonMode(GL_FRONT_AND_BACK, GL_FILL);
}
