/*
 * Lets the player set three volumes, stereo or mono, and the vibration or analog setup of
 * gamepads. `sound` builds the page again and again, and each build also moves the sample sound on
 * by one frame and copies the engine's values into `g_settings`. Changes are heard at once; `keep`
 * writes them to the settings file and the saved adventures when the page is left. `s_heard`
 * connects the volume rows, which start a sample, with `hear`, which ends it.
 */
#include "menu/pages/sound_page.h"

#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/engine/cards/saved_games.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/sound.h"
#include "menu/page.h"
#include "menu/pages/controls_menu.h"
#include "menu/text/option_text.h"
#include "psx/pad/controls.h"
#include "psx/pad/pad_frame.h"

#include <algorithm>

using namespace ids;

namespace {
struct {
    i32 channel, framesLeft;
} s_heard;  // channel whose volume was changed last, and frames left of its sample sound

// Must run once per frame, as it counts the sample down. It counts before it tests, so with one
// frame left the sample stops in this very call. The music channel gets no sample while a song is
// audible, because the song itself lets the player hear the volume.
void hear() {
    if (s_heard.framesLeft) --s_heard.framesLeft;
    const bool isHeardAnyway = s_heard.channel == MusicChannel && Globals().currentSongActive && !Globals().soundPaused;
    Sound_SetAmbientMode(s_heard.channel, s_heard.framesLeft > 0 && !isHeardAnyway);
}

// Calls `hear` right away, since no further build of this page may follow to switch the sample
// off.
void endSample() {
    s_heard.framesLeft = 0;
    hear();
}

// Changes the settings in memory only; `keep` writes the file.
void noteChosen() {
    g_settings.volumeFx = Sound_ChosenVolume(EffectChannel);
    g_settings.volumeMusic = Sound_ChosenVolume(MusicChannel);
    g_settings.volumeVoice = Sound_ChosenVolume(VoiceChannel);
    g_settings.stereo = Sound_GetStereo();
}

// The values must be noted before the file is saved, or it would get the older ones.
void keep() {
    endSample();
    noteChosen();
    ConfigIni_Save();
    MemCardFlow_StoreSlots();  // the file of the saved adventures also has the volumes
}

PageRow volumeRow(const char* label, const char* help, i32 channel) {
    static constexpr i32 Step = 4, Most = 255;
    return {.label = label,
            .hint = Options_HintFor(help),
            .step =
                [channel](i32 by) {
                    // The clamp handles the ends of the range: 254 and a step up give 255, not
                    // 258, and 2 and a step down give 0.
                    Sound_ChooseVolume(channel, std::clamp(Sound_ChosenVolume(channel) + by * Step, 0, Most));
                    // Each step restarts the time, so the sample goes on while the player keeps
                    // changing the volume.
                    s_heard = {channel, frames(60)};
                },
            .bar = Sound_ChosenVolume(channel)};
}

// For settings with two states: left, right and the confirm button all do the same, so the
// direction is ignored.
PageRow switchRow(std::string label, const char* help, const char* value, std::function<void()> change) {
    return {.label = std::move(label), .value = value, .hint = Options_HintFor(help), .choose = change, .step = [change](i32) { change(); }};
}

PageRow vibrationRow(i32 player) {
    // The mute bits of the players follow one another, starting with that of the first pad. A set
    // bit means that vibration is off.
    const u32 mute = GameMode::MutePad0 << player;
    return switchRow("VIBRATION " + std::to_string(player + 1), "sound_vibrate", Game().gameMode & mute ? "OFF" : "ON", [mute] {
        Game().gameMode ^= mute;
        MemCardFlow_StoreSlots();  // the saved adventures' file has this setting
    });
}

PageRow analogRow(i32 player) {
    return {.label = "ANALOG " + std::to_string(player + 1), .value = "SET UP", .hint = Options_HintFor("sound_analog"), .choose = [player] {
                endSample();  // this page does nothing while another lies over it
                ControlsMenu_Edit(player);
            }};
}

// Goes through the players twice, so that all vibration rows come before the analog rows. If pad 1
// can't rumble and pad 2 can, the rows are "VIBRATION 2" and "ANALOG 1". Players without a gamepad
// get no row.
void addPads(std::vector<PageRow>& rows) {
    for (const bool shakes : {true, false})
        for (i32 player = 0; player < PlayerCount; ++player)
            if (Controls_DeviceKind(Controls_PlayerDevice(player)) == DeviceKind::Gamepad && Pad_CanRumble(player) == shakes)
                rows.push_back(shakes ? vibrationRow(player) : analogRow(player));
}

Page sound() {
    hear();
    noteChosen();  // keeps the settings if the window is closed on this page
    Page page = {.title = "Sound", .left = keep};
    page.rows = {volumeRow("EFFECTS", "sound_fx", EffectChannel), volumeRow("MUSIC", "sound_music", MusicChannel),
                 volumeRow("VOICES", "sound_voice", VoiceChannel),
                 switchRow("SOUND", "sound_mode", Sound_GetStereo() ? "STEREO" : "MONO", [] { Sound_SetStereo(!Sound_GetStereo()); })};
    addPads(page.rows);
    page.rows.push_back({.label = "EXIT", .hint = Options_HintFor("sound_exit"), .choose = [] {
                             keep();
                             Page_Close();
                         }});
    return page;
}
}  // namespace

void SoundPage_Open() { Page_Open(sound); }
