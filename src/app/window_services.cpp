/*
 * Brings up SDL, the window, the renderer's resources and the input devices in that order, and
 * ends the program with a logged message if SDL or the window fails. The window functions work on
 * the handle in g_windowView and copy what they find into g_settings. Switching to fullscreen
 * saves the placement first, because a fullscreen window no longer shows where it stood on the
 * desktop.
 */
#include "app/window_services.h"

#include "app/shutdown.h"
#include "core/log.h"
#include "core/settings.h"
#include "core/window_view.h"
#include "psx/pad/input_devices.h"
#include "renderer/renderer.h"
#include "renderer/window.h"

#include <SDL3/SDL.h>
#include <cstdlib>

[[noreturn]] static void endStart(const char* message) {
    NativeLog_PrintError("%s", message);
    std::exit(1);  // the shutdown is registered once there is something to shut down
}

static void showCursor() {
    SDL_Window* window = g_windowView.window;
    const bool fullscreen = g_rendererOptions.fullscreen || (window && SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN);
    window && !fullscreen ? SDL_ShowCursor() : SDL_HideCursor();
}

void Platform_Initialise(const char* title, int width, int height) {
    NativeLog_Open(title);
    NativeLog_Print("[VEK Native] Initialising platform\n");
    if (!SDL_Init(SDL_INIT_VIDEO)) {
        Input_Shutdown();
        endStart("[VEK Native] Failed to initialise SDL\n");
    }
    g_renderer.initialised = 1;
    std::atexit(App_ShutdownIfStarted);
    if (!NativeRenderer_InitialiseRender(title, width, height, g_rendererOptions.fullscreen)) endStart("[VEK Native] Failed to initialise window\n");
    Renderer_CreateResources();
    showCursor();
    Input_Init();
}

static int isDone(bool done, const char* what) {
    if (!done) NativeLog_PrintInput("[VEK Native] Could not %s: %s\n", what, SDL_GetError());
    return done;
}

// Null or empty text gives 0 before SDL is called, and nothing is logged for it.
int Clipboard_SetText(const char* text) { return text && *text && isDone(SDL_SetClipboardText(text), "set clipboard"); }
int Desktop_OpenUrl(const char* url) { return url && *url && isDone(SDL_OpenURL(url), "open URL"); }

void Window_SavePlacement() {
    SDL_Window* window = g_windowView.window;
    // A missing window counts as minimised, so the next line returns before SDL is asked about a
    // null window.
    const SDL_WindowFlags flags = window ? SDL_GetWindowFlags(window) : SDL_WINDOW_MINIMIZED;
    if (flags & (SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MINIMIZED)) return;
    g_settings.windowMaximized = flags & SDL_WINDOW_MAXIMIZED;
    if (g_settings.windowMaximized) return;  // where it stood before stays known
    WindowPlacement now;
    SDL_GetWindowPosition(window, &now.x, &now.y);
    SDL_GetWindowSize(window, &now.width, &now.height);
    if (!now.hasSize()) return;
    g_settings.windowX = now.x;
    g_settings.windowY = now.y;
    g_settings.windowWidth = now.width;
    g_settings.windowHeight = now.height;
}

void Window_ToggleFullscreen() {
    SDL_Window* window = g_windowView.window;
    if (!window) return;
    const bool wasFullscreen = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN;
    Window_SavePlacement();
    if (!isDone(SDL_SetWindowFullscreen(window, !wasFullscreen), "change fullscreen")) return;
    g_settings.fullscreen = !wasFullscreen;
    // Window_SavePlacement changes nothing while the window is fullscreen, so windowMaximized
    // still tells how it was before.
    if (wasFullscreen && !g_settings.windowMaximized) SDL_RestoreWindow(window);
    // SDL may finish window changes later. Waiting here lets the pixel size be read after the
    // switch.
    SDL_SyncWindow(window);
    Window_RefreshPixelSize();
    ConfigIni_Save();
}
