// Starts and ends the renderer, and has its options.
#pragma once
#include "core/picture_options.h"
#include "core/types.h"

struct RendererOptions {
    bool textureFiltering = false, dithering = true;
    int vsync = 0;  // 0 off, 1 on, 2 adaptive: a late frame is shown immediately
    bool muteWhenUnfocused = false, fullscreen = false;
    int aspect = 0;              // index in `PictureShapes`
    int renderScale = 1;         // 1 to 4 times the console's picture; 0: follows the size of the window
    int screenFilter = 0;        // a value of `ScreenFilter`
    int colourFilter = 0;        // a value of `ColourFilter`
    int preciseGeometry = 2;     // 0: off; 1: corners don't snap to whole pixels; 3: textures follow the perspective; 2: both, with a depth test for the level
    bool timingOverlay = false;  // measures the GPU's time for a frame; at present only tests turn this on
};
extern RendererOptions g_rendererOptions;  // may change while the program runs, so read the options anew in each frame

struct RendererContext {
    int aspectNumerator, aspectDenominator;  // shape of the picture while `RendererOptions::aspect` is 0
    bool glReady, initialised;
    char adapterName[160], vendorName[96], versionText[160];
    bool hasTimerQueries, hasDebugGroups;
    bool wireframe;
};
extern RendererContext g_renderer;

bool NativeRenderer_InitialiseRender(const char* title, int width, int height, bool fullscreen);
void Renderer_CreateResources();
void Renderer_DestroyResources();
void Renderer_DestroyIfCreated();
void Renderer_LogError(const char* operation, const char* message);
