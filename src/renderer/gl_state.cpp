/*
 * Compares each wanted setting with the last one sent and calls OpenGL only if they differ. All
 * setters share `state`, which must match the real context; where that can't be ensured, an entry
 * is set to an unknown value so that the next setter sends its call again. Depth, colour mask and
 * stencil test depend on each other, so the order of those calls matters.
 */
#include "renderer/gl_state.h"

#include "core/window_view.h"
#include "renderer/gl.h"
#include <iterator>

// 0 can't stand for unknown, since it is a valid binding: framebuffer 0 is the window.
constexpr u32 kUnknown = ~0u;

// The initial values are ones that no setter is meant to be given, such as a width of -1 or
// `Count`. The first call of each setter therefore reaches OpenGL.
struct GlState {
    u32 program = kUnknown, texture = kUnknown, vertexArray = kUnknown, framebuffer = kUnknown;
    int scissor = -1, stencilTest = -1;
    PixelRect viewport{0, 0, -1, -1}, scissorBox{0, 0, -1, -1};
    StencilUse stencil = StencilUse::Unknown;
    DepthMode depth = DepthMode::Count;
    BlendMode blend = BlendMode::Count;
};
static GlState state;

// Changes only the memory. OpenGL keeps its settings until the setters are called again.
void GlState_Forget() { state = {}; }

// Stores the wanted value at once, so a caller that gets true must make the OpenGL call, or memory
// and context drift apart.
template <class T> static bool changes(T& known, T wanted) {
    if (known == wanted) return false;
    known = wanted;
    return true;
}
static void enable(GLenum what, bool on) { on ? gl.Enable(what) : gl.Disable(what); }

void GlState_UseProgram(u32 program) {
    if (changes(state.program, program)) gl.UseProgram(program);
}
// One number is remembered for all texture units, so it is right only while the same unit stays
// active.
void GlState_BindTexture(u32 texture) {
    if (changes(state.texture, texture)) gl.BindTexture(GL_TEXTURE_2D, texture);
}
// Without this, a new texture that gets the same number would seem to be bound already, and its
// bind would be skipped.
void GlState_TextureDeleted(u32 texture) {
    if (state.texture == texture) state.texture = kUnknown;
}
void GlState_BindVertexArray(u32 vertexArray) {
    if (changes(state.vertexArray, vertexArray)) gl.BindVertexArray(vertexArray);
}
void GlState_BindFramebuffer(u32 framebuffer, const PixelRect& viewport) {
    if (changes(state.framebuffer, framebuffer)) gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    // The viewport is compared separately, because OpenGL doesn't store it with the framebuffer:
    // it stays as it was when another one is bound.
    if (changes(state.viewport, viewport)) gl.Viewport(viewport.x, viewport.y, viewport.width, viewport.height);
}
void GlState_SetScissor(bool on) {
    if (changes(state.scissor, static_cast<int>(on))) enable(GL_SCISSOR_TEST, on);
}
void GlState_SetScissorBox(int x, int y, int width, int height) {
    if (changes(state.scissorBox, {x, y, width, height})) gl.Scissor(x, y, width, height);
}
void GlState_SetStencilTest(bool on) {
    if (changes(state.stencilTest, static_cast<int>(on))) enable(GL_STENCIL_TEST, on);
}

void GlState_SetFlat() {
    GlState_SetScissor(false);
    GlState_SetBlend(BlendMode::Opaque);
    GlState_SetDepth(DepthMode::Off);
    // Must come after GlState_SetDepth, which turns the stencil test on when it turns colour
    // writing back on.
    GlState_SetStencilTest(false);
}

void GlState_SetAlphaBlend() {
    // This mix isn't a BlendMode. `Count` makes the next GlState_SetBlend send everything, even if
    // it asks for the mode used before.
    state.blend = BlendMode::Count;
    gl.Enable(GL_BLEND);
    gl.BlendEquationSeparate(GL_FUNC_ADD, GL_FUNC_ADD);
    gl.BlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void GlState_Blit(u32 from, const PixelRect& a, u32 to, const PixelRect& b, bool smooth) {
    // OpenGL applies the scissor box to blits too, so it would cut off part of the copy.
    GlState_SetScissor(false);
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER, from);
    gl.BindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    gl.BlitFramebuffer(a.x, a.y, a.x + a.width, a.y + a.height, b.x, b.y, b.x + b.width, b.y + b.height, GL_COLOR_BUFFER_BIT, smooth ? GL_LINEAR : GL_NEAREST);
    // Reading and drawing now use different framebuffers, which one remembered number can't
    // describe, so the next bind must be sent.
    state.framebuffer = kUnknown;
}

void GlState_SetStencil(StencilUse use) {
    // Runs before the early return, because GlState_SetFlat may have turned the test off while
    // `use` stayed the same. It reads the current depth mode: in DepthOnly the test stays off, so
    // that pass neither marks pixels nor heeds marks.
    GlState_SetStencilTest(state.depth != DepthMode::DepthOnly);
    if (!changes(state.stencil, use)) return;
    if (use == StencilUse::Mark) {
        // The test passes everywhere and all three outcomes write 1, so pixels that fail the depth
        // test are marked as well.
        gl.StencilFunc(GL_ALWAYS, 1, 0x10);
        gl.StencilOp(GL_REPLACE, GL_REPLACE, GL_REPLACE);
    } else {
        // Draws where the stored value isn't 1. A marked pixel fails and gets the same 1 again,
        // and drawn pixels keep their value, so marks last.
        gl.StencilFunc(GL_NOTEQUAL, 1, 0xFF);
        gl.StencilOp(GL_REPLACE, GL_KEEP, GL_KEEP);
    }
}

void GlState_SetDepth(DepthMode mode) {
    const DepthMode before = state.depth;
    if (!changes(state.depth, mode)) return;
    const bool colour = mode != DepthMode::DepthOnly;
    // Always needs the test enabled too, since OpenGL writes no depth while it is disabled.
    enable(GL_DEPTH_TEST, mode != DepthMode::Off);
    // "Less or equal" lets polygons pass at the very depth that an earlier DepthFirst pass stored
    // for them.
    gl.DepthFunc(mode == DepthMode::Always ? GL_ALWAYS : GL_LEQUAL);
    // The mask also governs depth clears: after Test, a clear would leave the depth unchanged.
    gl.DepthMask(mode != DepthMode::Test);
    // Going from Test to TestWrite ends here, as colours are written in both. Going to or from
    // DepthOnly continues, and so does the first call after GlState_Forget, when the mask is
    // unknown.
    if (colour == (before != DepthMode::DepthOnly) && before != DepthMode::Count) return;
    gl.ColorMask(colour, colour, colour, colour);
    GlState_SetStencilTest(colour);
}

void GlState_SetBlend(BlendMode mode) {
    struct Factors {
        GLenum equation, source, destination;
    };
    // The rows follow the order of BlendMode. With back 200 and front 100, Average gives 150, Add
    // is limited to 255, Subtract gives 100 and AddQuarter 225.
    static const Factors factors[] = {{GL_FUNC_ADD, GL_ONE, GL_ZERO},
                                      {GL_FUNC_ADD, GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA},
                                      {GL_FUNC_ADD, GL_ONE, GL_ONE},
                                      {GL_FUNC_REVERSE_SUBTRACT, GL_ONE, GL_ONE},
                                      {GL_FUNC_ADD, GL_CONSTANT_COLOR, GL_ONE}};
    static_assert(std::size(factors) == static_cast<std::size_t>(BlendMode::Count));
    const BlendMode before = state.blend;
    if (!changes(state.blend, mode)) return;
    const bool on = mode != BlendMode::Opaque;
    // The constants are sent only when blending goes on or off, or is unknown. One set serves all
    // modes: Average reads the alpha of 0.5, and AddQuarter the colour of 0.25.
    if (on != (before != BlendMode::Opaque) || before == BlendMode::Count) {
        enable(GL_BLEND, on);
        on ? gl.BlendColor(0.25f, 0.25f, 0.25f, 0.5f) : gl.BlendColor(1, 1, 1, 1);
    }
    if (!on) return;
    const Factors& f = factors[static_cast<int>(mode)];
    // The alpha channel holds the console's mask bit, which isn't blended.
    gl.BlendEquationSeparate(f.equation, GL_FUNC_ADD);
    gl.BlendFuncSeparate(f.source, f.destination, GL_ONE, GL_ZERO);
}
