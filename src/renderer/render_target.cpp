/*
 * Creates, resizes and frees the textures that are drawn into, each with a depth and stencil
 * buffer and a framebuffer. A target must be initialised once before `RenderTarget_Resize` has an
 * effect. Resizing keeps the OpenGL objects and replaces only their storage, so the framebuffer's
 * attachments stay valid.
 */
#include "renderer/render_target.h"

#include "core/window_view.h"
#include "renderer/gl.h"
#include "renderer/gl_state.h"
#include "renderer/renderer.h"
#include <algorithm>

RenderTargets g_targets;

// Colour and depth always get the same size. The old contents are lost, and the new ones are
// undefined until something is drawn.
static void allocate(RenderTarget& target, int width, int height) {
    target.width = width;
    target.height = height;
    GlState_BindTexture(static_cast<u32>(target.texture));
    gl.TexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    gl.BindRenderbuffer(GL_RENDERBUFFER, target.depthStencil);
    gl.RenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
}

void NativeRenderer_InitRenderTarget(RenderTarget& target) {
    u32 texture = 0;
    gl.GenTextures(1, &texture);
    target.texture = texture;
    gl.GenRenderbuffers(1, &target.depthStencil);
    // A framebuffer is complete only if its attachments have storage, so one pixel is allocated at
    // first. This also binds the texture, which the settings below need.
    allocate(target, 1, 1);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);

    gl.GenFramebuffers(1, &target.framebuffer);
    RenderTarget_Bind(target);
    gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, target.depthStencil);
    if (gl.CheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        Renderer_LogError("NativeRenderer_InitRenderTarget", "failed to create RGBA/depth-stencil render target");
}

void RenderTarget_Resize(RenderTarget& target, int width, int height) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    // Does nothing to a target without a texture. An unchanged size keeps the contents, so calling
    // this for every frame costs little.
    if (target.texture >= 0 && (width != target.width || height != target.height)) allocate(target, width, height);
}

void RenderTarget_Release(RenderTarget& target) {
    if (target.texture >= 0) {
        const u32 texture = static_cast<u32>(target.texture);
        gl.DeleteFramebuffers(1, &target.framebuffer);
        gl.DeleteRenderbuffers(1, &target.depthStencil);
        gl.DeleteTextures(1, &texture);
        // OpenGL may give a deleted number to a new object, so remembered bindings would be
        // misleading.
        GlState_Forget();
    }
    // Sets the texture to -1 again, so a second release deletes nothing.
    target = {};
}

void RenderTarget_Bind(const RenderTarget& target) { GlState_BindFramebuffer(target.framebuffer, {0, 0, target.width, target.height}); }
