#include "menu/pages/settings_steps.h"

#include "ap/runtime/ap_feed.h"
#include "core/settings.h"

#include <algorithm>

bool g_difficultyChanged;

static void follow(const i32& setting, bool changed) {
    if (&setting == &g_settings.itemFeed && setting == 2) ApFeed_Compact();
    g_difficultyChanged |= &setting == &g_settings.aiDifficulty && changed;
}

i32 Settings_StepValue(i32& setting, i32 delta) {
    const auto table = Config_Table();
    const auto entry = std::find_if(table.begin(), table.end(), [&](const ConfigEntry& e) { return e.value == &setting; });
    if (entry == table.end() || entry->choices.empty()) return setting;
    const auto& choices = entry->choices;
    std::size_t now = Config_ChoiceOf(*entry, setting);
    while (!choices[now].isOffered) --now;  // to the one whose name it has
    std::size_t next = now;
    do next += std::size_t(delta);  // below the first it wraps and is no choice either
    while (next < choices.size() && !choices[next].isOffered);
    const i32 before = setting;
    setting = choices[next < choices.size() ? next : now].code;
    follow(setting, setting != before);
    return setting;
}
