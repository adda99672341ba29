/*
 * Opens the SDL window with an OpenGL 3.x core context, sets vertical sync and closes everything
 * again. `g_windowPlacement` has to be filled before the window is opened, since its size and
 * position are read just then. The window is kept in `g_windowView`, but the context is not
 * stored: closing asks SDL for the current one.
 */
#include "renderer/window.h"

#include "core/dev_switches.h"
#include "core/window_view.h"
#include "platform/plat.h"
#include "renderer/driver_leaks.h"
#include "renderer/present.h"
#include "renderer/renderer.h"
#include <SDL3/SDL.h>
#include <filesystem>

WindowView g_windowView;
WindowPlacement g_windowPlacement;
bool (*g_setSwapInterval)(int) = SDL_GL_SetSwapInterval;

static bool meetsDisplay(const SDL_Rect& window) {
    constexpr int kMostDisplays = 16;
    int count = 0;
    SDL_DisplayID* displays = SDL_GetDisplays(&count);
    bool meets = false;
    for (int i = 0; displays && i < count && i < kMostDisplays; ++i) {
        SDL_Rect bounds;
        meets |= SDL_GetDisplayBounds(displays[i], &bounds) && SDL_HasRectIntersection(&window, &bounds);
    }
    SDL_free(displays);
    return meets;
}

static SDL_WindowFlags windowFlags(bool fullscreen) {
    const SDL_WindowFlags always = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE;
    if (Dev_Hidden()) return always | SDL_WINDOW_HIDDEN;
    return fullscreen ? always | SDL_WINDOW_FULLSCREEN : always;
}

static SDL_Window* createWindow(const char* title, bool fullscreen) {
    const WindowPlacement& placed = g_windowPlacement;
    WindowView& view = g_windowView;
    if (placed.hasSize()) {
        view.pixelWidth = placed.width;
        view.pixelHeight = placed.height;
    }
    SDL_Window* window = SDL_CreateWindow(title, view.pixelWidth, view.pixelHeight, windowFlags(fullscreen));
    const bool known = placed.x != kNoWindowPosition && placed.y != kNoWindowPosition;
    // With one display 1920 pixels wide, a window saved at x 2500 on a second screen meets nothing
    // and stays where SDL puts it. If the list of displays can't be read, the saved position is
    // ignored too.
    if (window && known && meetsDisplay({placed.x, placed.y, view.pixelWidth, view.pixelHeight})) SDL_SetWindowPosition(window, placed.x, placed.y);
    return window;
}

// Turns Mesa's shader cache off if the disk is nearly full: a failed write to the cache's mapped file would end the program.
static void spareFullDisk() {
    constexpr std::uintmax_t Enough = 4 << 20;
    std::error_code error;
    const auto disk = std::filesystem::space(Plat_CacheFolder(), error);
    if (!error && disk.available < Enough) SDL_setenv_unsafe("MESA_SHADER_CACHE_DISABLE", "true", 1);
}

bool NativeRenderer_InitialiseGLContext(const char* title, bool fullscreen) {
    const DriverLeaks leaks;
    // Comes before the window and the context, because the variable has to be set before the
    // driver sets up its cache.
    spareFullDisk();
    g_windowView.window = createWindow(title, fullscreen);
    if (!g_windowView.window) {
        Renderer_LogError("NativeRenderer_InitialiseGLContext", "Failed to initialise SDL window!");
        return false;
    }
    if (!fullscreen && g_windowPlacement.maximized) SDL_MaximizeWindow(g_windowView.window);

    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    // Tries 3.3, 3.2, 3.1 and 3.0 and keeps the first that works. If none does, the window stays
    // in `g_windowView` until `Window_Close`.
    for (int minor = 3; minor >= 0; --minor) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, minor);
        if (SDL_GL_CreateContext(g_windowView.window)) return true;
    }
    Renderer_LogError("NativeRenderer_InitialiseGLContext", "Failed to initialise - OpenGL 3.x is not supported. Please update video drivers.");
    return false;
}

void Window_Close() {
    // The renderer goes first, while its context still exists, then the context, then the window
    // under it.
    Renderer_DestroyIfCreated();
    if (SDL_GLContext context = SDL_GL_GetCurrentContext()) SDL_GL_DestroyContext(context);
    if (g_windowView.window) SDL_DestroyWindow(g_windowView.window);
    g_windowView = {};
}

void Window_RefreshPixelSize() { Present_ComputeViewport(); }

bool Window_SetSwapMode(int mode) {
    static int lastMode, lastInterval;
    static bool choose = true;
    if (choose || mode != lastMode) {
        // Mode 2 becomes -1 if the driver accepts it, otherwise 1; mode 1 gives 1 and other values
        // 0. The result is remembered, so a refused -1 is tried again only after another mode was
        // set.
        lastInterval = mode == 2 && g_setSwapInterval(-1) ? -1 : mode == 1 || mode == 2;
        lastMode = mode;
        choose = false;
    }
    return g_setSwapInterval(lastInterval);
}
