// Textures into which the renderer draws.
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
    RenderTarget area;          // drawings for video memory that aren't part of the frame's picture
    RenderTarget filterSource;  // the shown part of video memory as RGBA
    RenderTarget fxaa;          // the picture after the FXAA filter, before it is scaled to the window
    RenderTarget capture;       // the finished frame, if captures are enabled
};
extern RenderTargets g_targets;

void NativeRenderer_InitRenderTarget(RenderTarget& target);
void RenderTarget_Resize(RenderTarget& target, int width, int height);
void RenderTarget_Release(RenderTarget& target);
void RenderTarget_Bind(const RenderTarget& target);  // also sets the viewport to the whole target
