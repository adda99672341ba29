// After the settings file was read, copies of the settings must have its values.
#include "core/settings.h"
#include "game/engine/sound/sound.h"
#include "game/engine/view/player_views.h"
#include "renderer/renderer.h"
#include "renderer/window.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

TEST(SettingsApply, AllThatKeepACopyHaveWhatTheFileSays) {
    const WorkFolder folder;
    WorkFolder::write("config.ini", "[Video & QoL]\nvsync = 2\naspect_ratio = 1\nscreen_filter = 5\nmute_when_unfocused = true\nincrease_draw_distance = true\n"
                                    "[Extras]\ncolour_filter = 6\n[Audio]\nvol_fx = 10\nvol_music = 20\nvol_voice = 30\nstereo = 0\n"
                                    "[State]\nwindow_x = -40\nwindow_y = 50\nwindow_w = 600\nwindow_h = 700\nwindow_maximized = true\n");
    // Starting from the defaults keeps a wanted number from being left in `g_settings` by an
    // earlier test.
    g_settings = {};
    // Nothing else applies the settings between this call and the checks, so loading alone has to
    // bring the values into the copies.
    ConfigIni_Load();
    const RendererOptions& picture = g_rendererOptions;
    const SoundSettings& sound = g_soundSettings;
    const WindowPlacement& window = g_windowPlacement;
    const struct {
        const char* what;
        // Both are plain numbers so that switches fit into the same table: `true` in the file is
        // wanted as 1.
        i32 copy, wanted;
    } rows[] = {{"vsync", picture.vsync, 2},
                {"shape", picture.aspect, 1},
                {"filter", picture.screenFilter, 5},
                {"colours", picture.colourFilter, 6},
                {"mute", picture.muteWhenUnfocused, 1},
                {"distance", g_levelOptions.increaseDrawDistance, 1},
                {"effects", sound.fxVolume, 10},
                {"music", sound.musicVolume, 20},
                {"voices", sound.voiceVolume, 30},
                {"stereo", sound.stereo, 0},
                {"x", window.x, -40},
                {"y", window.y, 50},
                {"width", window.width, 600},
                {"height", window.height, 700},
                {"maximized", window.maximized, 1}};
    for (const auto& row : rows) EXPECT_EQ(row.copy, row.wanted) << row.what;
    // The copies are globals and outlive this test. The defaults are applied again so that a
    // window of 600 x 700 doesn't reach a test that runs later in the same process.
    g_settings = {};
    Settings_Apply();
}
