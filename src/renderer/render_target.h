// Pictures that the renderer draws into.
#pragma once
#include "core/types.h"

struct RenderTarget {
    i64 texture = -1;  // OpenGL's number of the RGBA texture; -1: none
    u32 framebuffer = 0, depthStencil = 0;
    int width = 0, height = 0;
    bool empty() const { return texture < 0 || width < 1 || height < 1; }
};

struct RenderTargets {
    RenderTarget scene;         // the frame, at its inner resolution
    RenderTarget area;          // what is drawn into an area of video memory alone
    RenderTarget filterSource;  // the shown part of video memory, converted to RGBA
    RenderTarget fxaa;          // the picture after the FXAA filter, before the colour filter
    RenderTarget capture;       // drawn into instead of the window while captures are enabled
};
extern RenderTargets g_targets;

void NativeRenderer_InitRenderTarget(RenderTarget& target);
void RenderTarget_Resize(RenderTarget& target, int width, int height);
void RenderTarget_Release(RenderTarget& target);
void RenderTarget_Bind(const RenderTarget& target);  // also sets the viewport to the whole target
