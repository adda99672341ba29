#include "menu/pages/setting_row.h"

#include "core/ids/pad.h"
#include "core/settings.h"
#include "core/text_input.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/fake_dax_import.h"
#include "game/engine/sound/sound.h"
#include "menu/pages/page_list.h"
#include "menu/pages/settings_steps.h"
#include "menu/text/option_text.h"

#include <algorithm>
#include <string>
#include <string_view>

using namespace ids;

namespace {
const ConfigEntry* s_edited;
char s_typed[128];

void play(Sound::Type sound) { Sound_PlayEffectDefault(sound, SoundPlain); }

// ---- typing

void beginTyping(const ConfigEntry& item, i32 y) {
    constexpr i32 Width = 276, Height = 12;
    s_edited = &item;
    const std::string_view text = item.text();
    s_typed[text.copy(s_typed, sizeof s_typed - 1)] = 0;
    const i32 capacity = std::min<i32>(item.maximum, sizeof s_typed);
    TextInput_Begin(s_typed, capacity, PageRow::Right - Width, y, Width, Height, std::string_view(item.key) == "password");
}

// What is typed stands in the row until it is confirmed.
std::string typedText() {
    constexpr std::size_t Shown = 20;
    std::string text = s_typed;
    if (std::string_view(s_edited->key) == "password") text.assign(text.size(), '.');
    return text.substr(text.size() - std::min(text.size(), Shown)) + (Game().frameCount & 16 ? "_" : "");
}

// ---- values

void stepBack(const ConfigEntry& item, i32 before) {  // choosing goes around where left and right stop
    if (item.number() != before) return;
    for (i32 last = before - 1; last != item.number();) {
        last = item.number();
        Settings_StepValue(item.number(), -1);
    }
}

void choose(const ConfigEntry& item, i32 y) {
    play(Sound::MenuChoose);
    switch (item.kind) {
    case ConfigKind::Switch: item.flag() = !item.flag(); return;
    case ConfigKind::Text: return beginTyping(item, y);
    case ConfigKind::Action: FakeDaxImport_Run(); return;
    default: {
        const i32 before = item.number();
        Settings_StepValue(item.number(), 1);
        stepBack(item, before);
    }
    }
}

void step(const ConfigEntry& item, i32 by) {
    if (item.kind == ConfigKind::Switch)
        item.flag() = by > 0;
    else if (item.kind == ConfigKind::Choice || item.kind == ConfigKind::Number)
        Settings_StepValue(item.number(), by);
    else
        return;
    play(Sound::MenuMove);
}
}  // namespace

void SettingRow_Draw(const ConfigEntry& item, i32 y, bool isChosen) {
    PageList_DrawLabel(item.label, y, isChosen);
    if (&item == s_edited)
        PageList_DrawValue(typedText().c_str(), y);
    else
        Options_DrawValue(item, PageRow::Right, y, Game().drawBuffer->menuOtEntry, false, {});
    if (isChosen) PageList_DrawBar(y);
}

void SettingRow_Steer(const ConfigEntry& item, i32 y, u32 tapped) {
    if (tapped & (PadBit::Left | PadBit::Right)) step(item, tapped & PadBit::Left ? -1 : 1);
    if (tapped & PadBit::MenuConfirm) choose(item, y);
}

bool SettingRow_IsTyping() { return s_edited; }

void SettingRow_WatchTyping(u32 tapped) {
    if (tapped & (PadBit::Cross | PadBit::Start)) TextInput_SetResult(TextInputResult::Confirmed);
    if (tapped & PadBit::Triangle) TextInput_SetResult(TextInputResult::Cancelled);
    if (TextInput_Result() == TextInputResult::None) return;
    const bool confirmed = TextInput_Result() == TextInputResult::Confirmed;
    if (confirmed) Config_SetText(*s_edited, s_typed);
    TextInput_Stop();
    ConfigIni_Save();
    s_edited = nullptr;
    play(confirmed ? Sound::MenuChoose : Sound::MenuBack);
}
