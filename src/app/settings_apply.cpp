// What the rooms of the program keep of the player's settings.
#include "core/settings.h"
#include "game/engine/view/player_views.h"

#include "game/draw/level_views.h"
#include "game/engine/sound/sound.h"
#include "psx/disc/voices.h"
#include "renderer/renderer.h"
#include "renderer/window.h"

void Settings_Apply() {
    const Settings& s = g_settings;
    RendererOptions& o = g_rendererOptions;
    o.textureFiltering = s.textureFiltering;
    o.dithering = s.dithering;
    o.vsync = s.vsync;
    o.muteWhenUnfocused = s.muteWhenUnfocused;
    o.fullscreen = s.fullscreen;
    o.aspect = s.aspectRatio;
    o.renderScale = s.renderScale;
    o.screenFilter = s.screenFilter;
    o.colourFilter = s.colourFilter;
    o.preciseGeometry = s.preciseGeometry;
    g_windowPlacement = {s.windowX, s.windowY, s.windowWidth, s.windowHeight, s.windowMaximized};
    g_levelOptions.increaseDrawDistance = s.increaseDrawDistance;
    g_voiceLanguage = Voices_ClampLanguage(s.voices);
    g_soundSettings = {s.volumeFx, s.volumeMusic, s.volumeVoice, s.stereo};
}
