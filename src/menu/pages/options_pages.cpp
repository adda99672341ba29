#include "menu/pages/options_pages.h"

#include <algorithm>
#include <iterator>
#include <set>

namespace {
constexpr std::size_t MostItems = 24, MostPages = 20;

struct PagePlan {
    const char* name;
    std::vector<std::string_view> keys;
    bool shownEmpty = false;
};
const std::vector<PagePlan>& plans() {
    static const std::vector<PagePlan> all = {
        {"Video",
         {"fullscreen", "aspect_ratio", "render_scale", "vsync", "fps60", "screen_filter", "texture_filtering", "dithering", "pgeo", "increase_draw_distance",
          "disable_split_screen_lod"}},
        {"Gameplay",
         {"skip_intro", "skip_hints", "race_type_selector", "skip_podium", "skip_cutscenes", "ai_difficulty", "mute_when_unfocused", "device_aware_labels",
          "update_check"}},
        {"Extras", {"character_stats", "pip_stats", "voices", "fakedax_jp", "ai_racers", "colour_filter", "camera_far", "hud_speedometer"}},
        {"Kart Effects",
         {"reserves_meter", "reserve_fire", "blue_fire", "slide_meter_colours", "drift_ring", "super_pad_colour", "nf_blue_fire", "nf_uturn",
          "nf_perfect_boost"}},
        {"Sound", {}, true},
        {"Cheats", {}, true},
        {"Controls", {}, true},
        {"Connection", {"uri", "slot", "password"}},
        {"Archipelago", {"map_flash", "item_feed", "item_box_colours", "item_box_numbers", "sanity_numbers", "tracker_partial_colour", "discord_status"}},
        {"DeathLink and Traps", {"death_link", "dl_send_fall", "dl_send_hit", "dl_send_loss", "trap_duration"}},
        {"Backups", {}, true},
        {"Authoring", {"nav_record", "nav_use_recorded", "nav_repeat_laps", "nav_only_mine", "nav_driver_name"}},
    };
    return all;
}

bool isPlacedElsewhere(const ConfigEntry& entry) {  // or nowhere: no disc has told yet which song the boss theme is
    const std::string_view section = entry.section, key = entry.key;
    return key == "look_sal" || key == "boss_music" || section == "Audio" || section == "State" || section == "Discord";
}

void placeRest(std::vector<OptionsPage>& pages, const std::set<std::string_view>& placed) {
    for (const ConfigEntry& entry : Config_Table()) {
        if (placed.count(entry.key) || isPlacedElsewhere(entry)) continue;
        auto page = std::find_if(pages.begin(), pages.end(), [&](const OptionsPage& p) { return std::string_view(p.name) == entry.section; });
        if (page == pages.end()) {
            if (pages.size() == MostPages) continue;
            page = pages.insert(page, {entry.section, {}});
        }
        if (page->items.size() < MostItems) page->items.push_back(&entry);
    }
}
}  // namespace

std::vector<OptionsPage> OptionsMenu_BuildLayout() {
    std::vector<OptionsPage> pages;
    std::set<std::string_view> placed;
    const auto table = Config_Table();
    for (const PagePlan& plan : plans()) {
        OptionsPage page = {plan.name, {}};
        for (const std::string_view key : plan.keys) {
            const auto entry = std::find_if(table.begin(), table.end(), [key](const ConfigEntry& e) { return key == e.key; });
            if (entry != table.end() && placed.insert(entry->key).second) page.items.push_back(&*entry);
        }
        if (!page.items.empty() || plan.shownEmpty) pages.push_back(std::move(page));
    }
    placeRest(pages, placed);
    return pages;
}
