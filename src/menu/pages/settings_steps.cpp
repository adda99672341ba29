#include "menu/pages/settings_steps.h"

#include "ap/runtime/ap_feed.h"
#include "core/settings.h"
#include "psx/disc/voices.h"

#include <algorithm>
#include <cstdlib>
#include <span>

bool g_chosenVoicesAvailable = true, g_difficultyChanged;

namespace {
constexpr i32 UpTo1[] = {0, 1}, UpTo2[] = {0, 1, 2}, UpTo3[] = {0, 1, 2, 3}, UpTo6[] = {0, 1, 2, 3, 4, 5, 6}, UpTo7[] = {0, 1, 2, 3, 4, 5, 6, 7};
constexpr i32 RenderScales[] = {1, 2, 3, 4, 0}, GeometryModes[] = {0, 3, 1, 2}, FeedModes[] = {1, 2, 0}, RaceTypes[] = {-1, 1, 0};
constexpr i32 DeathLinks[] = {-1, 0, 1, 3, 4}, SendChoices[] = {-1, 0, 1}, TrapSeconds[] = {10, 15, 20, 25, 30, 45, 60, 90, 0};
constexpr i32 Difficulties[] = {0, 80, 160, 240, 320, 640};

struct Steps {
    const i32* setting;
    std::span<const i32> values;
    std::size_t otherwise = 0;  // where a value counts that is not among them
};
const Steps Table[] = {
    {&g_settings.aiRacers, UpTo2},
    {&g_settings.pipStats, UpTo1},
    {&g_settings.voices, UpTo7},
    {&g_settings.aspectRatio, UpTo3},
    {&g_settings.renderScale, RenderScales},
    {&g_settings.screenFilter, UpTo6},
    {&g_settings.colourFilter, UpTo6},
    {&g_settings.vsync, UpTo2},
    {&g_settings.preciseGeometry, GeometryModes},
    {&g_settings.itemFeed, FeedModes},
    {&g_settings.deathLink, DeathLinks, 2},
    {&g_settings.deathLinkSendFall, SendChoices},
    {&g_settings.deathLinkSendHit, SendChoices},
    {&g_settings.deathLinkSendLoss, SendChoices},
    {&g_settings.raceTypeSelector, RaceTypes},
    {&g_settings.bossMusic, UpTo1},
    {&g_settings.trapDuration, TrapSeconds, 1},
};

i32 next(std::span<const i32> values, std::size_t now, i32 delta) { return values[std::size_t(std::clamp(i32(now) + delta, 0, i32(values.size()) - 1))]; }

std::size_t nearestDifficulty(i32 value) {
    const auto distance = [&](i32 listed) { return std::abs(i64(listed) - value); };
    return std::size_t(std::min_element(std::begin(Difficulties), std::end(Difficulties), [&](i32 a, i32 b) { return distance(a) < distance(b); }) -
                       std::begin(Difficulties));
}

void follow(const i32& setting) {
    if (&setting == &g_settings.voices) g_chosenVoicesAvailable = setting < 1 || Assets_HasLanguageXnf(setting) || Voices_HasRegionalDisc(setting);
    if (&setting == &g_settings.itemFeed && setting == 2) ApFeed_Compact();
}
}  // namespace

i32 Settings_StepValue(i32& setting, i32 delta) {
    for (const Steps& steps : Table) {
        if (steps.setting != &setting) continue;
        const auto found = std::find(steps.values.begin(), steps.values.end(), setting);
        setting = next(steps.values, found == steps.values.end() ? steps.otherwise : std::size_t(found - steps.values.begin()), delta);
        follow(setting);
        return setting;
    }
    const i32 before = setting;
    setting = next(Difficulties, nearestDifficulty(setting), delta);
    g_difficultyChanged |= setting != before;
    return setting;
}
