#include "menu/pages/sound_page.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/settings.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "menu/pages/page_list.h"
#include "menu/text/menu_text.h"
#include "menu/text/option_text.h"
#include "psx/pad/controls.h"

#include <algorithm>
#include <string>

using namespace ids;

namespace {
enum Row : i32 { Fx, Music, Voice, Mode, Pad0, Exit = Pad0 + 4, RowCount };
constexpr i32 VolumeStep = 4, MostVolume = 255;
constexpr struct {
    const char *label, *help;
} Rows[RowCount] = {{"EFFECTS", "sound_fx"},          {"MUSIC", "sound_music"},         {"VOICES", "sound_voice"},
                    {"SOUND", "sound_mode"},          {"VIBRATION 1", "sound_vibrate"}, {"VIBRATION 2", "sound_vibrate"},
                    {"VIBRATION 3", "sound_vibrate"}, {"VIBRATION 4", "sound_vibrate"}, {"EXIT", "sound_exit"}};

i32 s_row;

bool vibrates(i32 player) { return Controls_DeviceKind(Controls_PlayerDevice(player)) == DeviceKind::Gamepad; }
bool isThere(i32 row) { return row < Pad0 || row == Exit || vibrates(row - Pad0); }
u32 muteBit(i32 row) { return GameMode::MutePad0 << (row - Pad0); }

void move(i32 by) {
    do s_row = (s_row + by + RowCount) % RowCount;
    while (!isThere(s_row));
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
}

void changeVolume(i32 by) {
    Sound_ChooseVolume(s_row, std::clamp(Sound_ChosenVolume(s_row) + by, 0, MostVolume));
    if (s_row == Fx) Sound_PlayEffectDefault(Sound::MenuMove, SoundRetrigger);
}

void keep() {
    g_settings.volumeFx = Sound_ChosenVolume(EffectChannel);
    g_settings.volumeMusic = Sound_ChosenVolume(MusicChannel);
    g_settings.volumeVoice = Sound_ChosenVolume(VoiceChannel);
    g_settings.stereo = Sound_GetStereo();
    ConfigIni_Save();
}

void drawVolume(i32 volume, i32 y, u32* ot) {
    constexpr i16 Left = 284, Width = 192, Height = 6;
    PrimArena& arena = Game().drawBuffer->primitives;
    Prim_AddRectF4({Left, i16(y + 1), i16(Width * volume / MostVolume), Height}, Text_Colours(TextColour::LightBlue).corner[0], ot, arena);
    Prim_AddRectF4({Left, i16(y + 1), Width, Height}, BoxColour::Black, ot, arena);
}

void draw() {
    constexpr i32 Top = 58, Step = 13;
    u32* const ot = Game().drawBuffer->menuOtEntry;
    Menu_DrawCentredLines("Sound", ot);
    i32 y = Top;
    for (i32 row = 0; row < RowCount; ++row) {
        if (!isThere(row)) continue;
        PageList_DrawLabel(Rows[row].label, y, row == s_row);
        const char* value = nullptr;
        if (row == Mode) value = Sound_GetStereo() ? "STEREO" : "MONO";
        if (row >= Pad0 && row < Exit) value = Game().gameMode & muteBit(row) ? "OFF" : "ON";
        if (value) PageList_DrawValue(value, y);
        if (row < Mode) drawVolume(Sound_ChosenVolume(row), y, ot);
        if (row == s_row) PageList_DrawBar(y);
        y += Step;
    }
    Options_ShowDescriptionFor(Rows[s_row].help, ot);
}
}  // namespace

void SoundPage_Open() { s_row = 0; }

bool SoundPage_Frame(u32 tapped) {
    draw();
    if (tapped & (PadBit::Up | PadBit::Down)) {
        move(tapped & PadBit::Up ? -1 : 1);
    } else if (s_row < Mode && (tapped & (PadBit::Left | PadBit::Right))) {
        changeVolume(tapped & PadBit::Left ? -VolumeStep : VolumeStep);
    } else if ((tapped & PadBit::MenuBack) || (s_row == Exit && (tapped & PadBit::MenuConfirm))) {
        Sound_PlayEffectDefault(Sound::MenuBack, SoundPlain);
        keep();
        return true;
    } else if (s_row >= Mode && s_row < Exit && (tapped & (PadBit::MenuConfirm | PadBit::Left | PadBit::Right))) {
        if (s_row == Mode)
            Sound_SetStereo(!Sound_GetStereo());
        else
            Game().gameMode ^= muteBit(s_row);
        Sound_PlayEffectDefault(Sound::MenuChoose, SoundPlain);
    }
    return false;
}
