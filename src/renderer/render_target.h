// The textures into which the renderer draws, each with depth and stencil.
#pragma once
#include "core/types.h"

struct RenderTarget {
    i64 texture = -1;  // OpenGL's number of the RGBA texture; -1: none
    u32 framebuffer = 0, depthStencil = 0;
    int width = 0, height = 0;
    bool empty() const { return texture < 0 || width < 1 || height < 1; }
};

struct RenderTargets {
    RenderTarget scene;         // the frame that is being drawn, before it is scaled to the window
    RenderTarget area;          // drawings that go only into video memory, not into the frame's picture
    RenderTarget filterSource;  // the shown part of video memory, converted to RGBA
    RenderTarget fxaa;          // the picture after the FXAA filter, before it is scaled to the window
    RenderTarget capture;       // while captures are enabled, each frame is drawn here and then copied to the window
};
extern RenderTargets g_targets;

void NativeRenderer_InitRenderTarget(RenderTarget& target);
void RenderTarget_Resize(RenderTarget& target, int width, int height);
void RenderTarget_Release(RenderTarget& target);
void RenderTarget_Bind(const RenderTarget& target);  // also sets the viewport to the whole target
