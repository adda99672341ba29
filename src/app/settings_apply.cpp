// Copies the player's settings to the parts of the program that keep copies of their own.
#include "core/settings.h"
#include "core/window_view.h"
#include "game/engine/view/player_views.h"

#include "game/draw/level_views.h"
#include "game/engine/sound/sound.h"
#include "menu/asks.h"
#include "psx/disc/voices.h"
#include "renderer/renderer.h"
#include "renderer/window.h"
#include "renderer/window_services.h"

// Does nothing before the window is open, since the start applies these settings by itself.
static void applyToRunningGame(const Settings& s) {
    if (!g_windowView.window) return;
    if (g_rendererOptions.fullscreen != s.fullscreen) Window_SetFullscreen(s.fullscreen);
    if (const i32 language = Voices_ClampLanguage(s.voices); language != g_voiceLanguage) Voices_PrepareLanguage(language);
}

void App_ApplyPicture() {
    const Settings& s = g_settings;
    RendererOptions& o = g_rendererOptions;
    o.textureFiltering = s.textureFiltering;
    o.dithering = s.dithering;
    o.aspect = s.aspectRatio;
    o.renderScale = s.renderScale;
    o.screenFilter = s.screenFilter;
    o.colourFilter = s.colourFilter;
    o.preciseGeometry = s.preciseGeometry;
}

void Settings_Apply() {
    applyToRunningGame(g_settings);
    App_ApplyPicture();
    const Settings& s = g_settings;
    g_rendererOptions.vsync = s.vsync;
    g_rendererOptions.muteWhenUnfocused = s.muteWhenUnfocused;
    g_rendererOptions.fullscreen = s.fullscreen;
    g_windowPlacement = {s.windowX, s.windowY, s.windowWidth, s.windowHeight, s.windowMaximized};
    g_levelOptions.increaseDrawDistance = s.increaseDrawDistance;
    g_voiceLanguage = Voices_ClampLanguage(s.voices);
    g_soundSettings = {s.volumeFx, s.volumeMusic, s.volumeVoice, s.stereo};
}
