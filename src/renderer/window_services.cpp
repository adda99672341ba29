/*
 * Passes clipboard texts, web addresses, the mouse pointer and full screen on to SDL, and logs
 * SDL's reason when a clipboard, link or full screen call fails. The window comes from
 * `g_windowView` and may be null. Its placement goes into `g_settings`, which a successful full
 * screen toggle then saves.
 */
#include "renderer/window_services.h"

#include "core/log.h"
#include "core/settings.h"
#include "core/window_view.h"
#include "platform/plat.h"
#include "renderer/renderer.h"
#include "renderer/window.h"

#include <SDL3/SDL.h>

static bool isDone(bool done, const char* what) {
    if (!done) NativeLog_PrintInput("[VEK Native] Could not %s: %s\n", what, SDL_GetError());
    return done;
}

bool Clipboard_SetText(const char* text) { return text && *text && !Plat_IsIsolated() && isDone(SDL_SetClipboardText(text), "set clipboard"); }
bool Desktop_OpenUrl(const char* url) { return url && *url && !Plat_IsIsolated() && isDone(SDL_OpenURL(url), "open URL"); }

static bool isFullscreen(SDL_Window* window) { return SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN; }

static bool s_isPointerWanted;
void Window_ShowPointer(bool wanted) {
    s_isPointerWanted = wanted;
    Window_UpdatePointer();
}

void Window_UpdatePointer() {
    SDL_Window* const window = g_windowView.window;
    if (!window) return;
    const bool isHidden = !s_isPointerWanted && (g_rendererOptions.fullscreen || isFullscreen(window));
    isHidden ? SDL_HideCursor() : SDL_ShowCursor();
}

void Window_SavePlacement() {
    SDL_Window* window = g_windowView.window;
    // No window counts as minimized, so the next line returns before the null pointer is used.
    const SDL_WindowFlags flags = window ? SDL_GetWindowFlags(window) : SDL_WINDOW_MINIMIZED;
    if (flags & (SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MINIMIZED)) return;
    g_settings.windowMaximized = flags & SDL_WINDOW_MAXIMIZED;
    if (g_settings.windowMaximized) return;  // keeps the place that the window had before it was maximized
    WindowPlacement now;
    SDL_GetWindowPosition(window, &now.x, &now.y);
    SDL_GetWindowSize(window, &now.width, &now.height);
    if (!now.hasSize()) return;
    g_settings.windowX = now.x;
    g_settings.windowY = now.y;
    g_settings.windowWidth = now.width;
    g_settings.windowHeight = now.height;
}

bool Window_SetFullscreen(bool wanted) {
    SDL_Window* window = g_windowView.window;
    // True if the window is already in the wanted state, false if there is no window.
    if (!window || isFullscreen(window) == wanted) return window;
    // Must come before the change: once the window is in full screen, this call returns early and
    // the old place would be lost.
    Window_SavePlacement();
    if (!isDone(SDL_SetWindowFullscreen(window, wanted), "change fullscreen")) return false;
    if (!wanted && !g_settings.windowMaximized) SDL_RestoreWindow(window);
    // SDL may apply the change later, so this waits for it before the new pixel size is read.
    SDL_SyncWindow(window);
    Window_RefreshPixelSize();
    return true;
}

void Window_ToggleFullscreen() {
    // Without a window this is false, and the next line returns before a setting changes.
    const bool wanted = g_windowView.window && !isFullscreen(g_windowView.window);
    if (!Window_SetFullscreen(wanted)) return;
    g_settings.fullscreen = wanted;
    ConfigIni_Save();
}
