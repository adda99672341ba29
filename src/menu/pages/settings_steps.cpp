#include "menu/pages/settings_steps.h"

#include "ap/runtime/ap_feed.h"
#include "core/settings.h"
#include "game/asks/race_field.h"

#include <algorithm>

bool g_difficultyChanged;

static void follow(const i32& setting) {
    if (&setting == &g_settings.itemFeed && setting == 2) ApFeed_Compact();
    g_difficultyChanged |= &setting == &g_settings.aiDifficulty;
}

i32 Settings_InForce(const i32& setting) {
    // The room gets a new difficulty when the player leaves the page.
    const bool isShared = &setting == &g_settings.aiDifficulty && !g_difficultyChanged;
    return isShared ? ApRace_WantedDifficulty() : setting;
}

i32 Settings_StepValue(i32& setting, i32 delta) {
    const auto table = Config_Table();
    const auto entry = std::find_if(table.begin(), table.end(), [&](const ConfigEntry& e) { return e.value == &setting; });
    if (entry == table.end() || entry->choices.empty()) return setting;
    const auto& choices = entry->choices;
    const i32 before = Settings_InForce(setting);
    std::size_t now = Config_ChoiceOf(*entry, before);
    while (!choices[now].isOffered) --now;  // the previous choice stands for a choice that isn't offered any more
    std::size_t next = now;
    do next += std::size_t(delta);  // a step back past the first choice makes `next` huge, which ends the search
    while (next < choices.size() && !choices[next].isOffered);
    const i32 code = choices[next < choices.size() ? next : now].code;
    if (code == before) return code;
    setting = code;
    follow(setting);
    return code;
}
