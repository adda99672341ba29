#include "menu/pages/setting_row.h"

#include "core/settings.h"
#include "game/engine/loading/fake_dax_import.h"
#include "menu/pages/settings_steps.h"
#include "menu/text/option_text.h"

static void stepAround(const ConfigEntry& item) {  // confirm goes on where left and right stop
    const i32 before = item.number();
    if (Settings_StepValue(item.number(), 1) != before) return;
    for (i32 last = before - 1; last != item.number();) {
        last = item.number();
        Settings_StepValue(item.number(), -1);
    }
}

static PageField fieldOf(const ConfigEntry& item) {
    const std::string_view key = item.key;
    const bool isNamed = key == "slot" && item.text()[0];
    return {.text = item.text(), .capacity = item.maximum, .secret = key == "password", .marksCapitals = isNamed, .done = [&item](std::string_view text) {
                Config_SetText(item, text);
                ConfigIni_Save();
            }};
}

PageRow SettingRow(const ConfigEntry& item) {
    const OptionValue value = Options_ValueText(item, false, {});
    PageRow row = {.label = item.label, .value = value.text, .hint = Options_HintFor(item.key), .grey = value.grey};
    switch (item.kind) {
    case ConfigKind::Switch:
        row.choose = [&item] { item.flag() = !item.flag(); };
        row.step = [&item](i32 by) { item.flag() = by > 0; };
        break;
    case ConfigKind::Text: row.field = fieldOf(item); break;
    case ConfigKind::Action: row.choose = [] { FakeDaxImport_Run(); }; break;
    default: row.choose = [&item] { stepAround(item); }; row.step = [&item](i32 by) { Settings_StepValue(item.number(), by); };
    }
    return row;
}
