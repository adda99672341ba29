// The renderer's start and end, the player's picture options, and what the graphics driver says of itself.
#pragma once
#include "core/picture_options.h"
#include "core/types.h"

struct RendererOptions {
    bool textureFiltering = false, dithering = true;
    int vsync = 0;  // 0 off, 1 on, 2 adaptive
    bool muteWhenUnfocused = false, fullscreen = false;
    int aspect = 0;              // of PictureShapes; the first is the shape of the window that start-up asked for
    int renderScale = 1;         // 0 the window's own size, 1 to 4 times the console's picture
    int screenFilter = 0;        // ScreenFilter
    int colourFilter = 0;        // ColourFilter
    int preciseGeometry = 2;     // 0 off, 1 positions, 2 positions and depth, 3 depth
    bool timingOverlay = false;  // the GPU's time of each frame is measured
};
extern RendererOptions g_rendererOptions;  // may change at any time; the next frame follows

struct RendererContext {
    int aspectNumerator, aspectDenominator;  // of the window that start-up asked for
    bool glReady, initialised;
    char adapterName[160], vendorName[96], versionText[160];
    bool hasTimerQueries, hasDebugGroups;
    bool wireframe;  // for developers
};
extern RendererContext g_renderer;

bool NativeRenderer_InitialiseRender(const char* title, int width, int height, bool fullscreen);
void Renderer_CreateResources();
void Renderer_DestroyResources();
void Renderer_DestroyIfCreated();
void Renderer_LogError(const char* operation, const char* message);
