#include "core/settings.h"

#include <algorithm>
#include <cstring>

Settings g_settings;

namespace {

constexpr const char *Video = "Video & QoL", *Extras = "Extras", *State = "State", *Audio = "Audio", *Connection = "Connection", *Multiworld = "Archipelago",
                     *Discord = "Discord", *Authoring = "Authoring";
Settings& s = g_settings;

ConfigEntry toggle(const char* section, const char* key, const char* label, bool& value) { return {section, key, label, ConfigKind::Switch, &value, 0, 0, 0}; }
ConfigEntry number(const char* section, const char* key, const char* label, i32& value, i32 maximum = 0, i32 step = 0) {
    return {section, key, label, ConfigKind::Number, &value, 0, maximum, step};
}
ConfigEntry choice(const char* section, const char* key, const char* label, i32& value, i32 maximum = 0, i32 step = 0) {
    return {section, key, label, ConfigKind::Choice, &value, 0, maximum, step};
}
template <std::size_t size> ConfigEntry text(const char* section, const char* key, const char* label, char (&value)[size]) {
    return {section, key, label, ConfigKind::Text, value, 0, size, 0};
}
ConfigEntry action(const char* section, const char* key, const char* label) { return {section, key, label, ConfigKind::Action, nullptr, 0, 0, 0}; }

const ConfigEntry Table[] = {
    toggle(Video, "device_aware_labels", "Button Prompts", s.deviceAwareLabels),
    toggle(Video, "skip_intro", "Skip Intros", s.skipIntro),
    toggle(Video, "increase_draw_distance", "Increase Draw Distance", s.increaseDrawDistance),
    toggle(Video, "disable_split_screen_lod", "Split-Screen Detail", s.fullSplitScreenDetail),
    toggle(Video, "dithering", "Dithering", s.dithering),
    toggle(Video, "fullscreen", "Fullscreen", s.fullscreen),
    choice(Video, "pgeo", "PGEO (Anti-Wobble)", s.preciseGeometry),
    choice(Video, "aspect_ratio", "Aspect Ratio", s.aspectRatio),
    choice(Video, "render_scale", "Render Scale", s.renderScale),
    choice(Video, "screen_filter", "Screen Filter", s.screenFilter),
    toggle(Video, "texture_filtering", "Texture Filtering", s.textureFiltering),
    choice(Video, "vsync", "VSync", s.vsync),
    toggle(Video, "mute_when_unfocused", "Mute in Background", s.muteWhenUnfocused),
    toggle(Video, "fps60", "60 FPS (Next Load)", s.fps60),
    choice(Extras, "pip_stats", "Pip (Next Race)", s.pipStats, 1, 1),
    choice(Extras, "voices", "Voices", s.voices, 7, 1),
    action(Extras, "fakedax_jp", "Japanese Fake Dax"),
    choice(Extras, "ai_racers", "Opponent Roster", s.aiRacers, 2, 1),
    toggle(Extras, "character_stats", "Character Select Stats", s.characterStats),
    toggle(Extras, "reserves_meter", "Reserves Meter", s.reservesMeter),
    toggle(Extras, "reserve_fire", "Keep Reserve Fire", s.keepReserveFire),
    toggle(Extras, "blue_fire", "Blue Fire At USF", s.blueFire),
    toggle(Extras, "slide_meter_colours", "Slide Meter Gradient", s.slideMeterColours),
    toggle(Extras, "drift_ring", "Circular Drift Ring", s.driftRing),
    toggle(Extras, "super_pad_colour", "Cyan Super Pads (Next Load)", s.superPadColour),
    toggle(Extras, "nf_blue_fire", "NF Blue Fire Reserves", s.nfBlueFire),
    toggle(Extras, "nf_uturn", "NF U-Turn Reserves", s.nfUturn),
    toggle(Extras, "nf_perfect_boost", "NF Perfect Boost Weight", s.nfPerfectBoost),
    choice(Extras, "colour_filter", "Colour Filter", s.colourFilter),
    toggle(Video, "skip_podium", "Skip Podium Ceremonies", s.skipPodium),
    toggle(Video, "skip_cutscenes", "Skip Cutscenes", s.skipCutscenes),
    number(State, "window_x", "Window X", s.windowX),
    number(State, "window_y", "Window Y", s.windowY),
    number(State, "window_w", "Window Width", s.windowWidth),
    number(State, "window_h", "Window Height", s.windowHeight),
    toggle(State, "window_maximized", "Window Maximized", s.windowMaximized),
    toggle(State, "camera_far", "Camera Distance", s.cameraFar),
    toggle(State, "hud_speedometer", "Race HUD", s.hudSpeedometer),
    number(State, "speed_class", "Speed Class", s.speedClass, 1, 1),
    number(Audio, "vol_fx", "FX Volume", s.volumeFx, 255, 4),
    number(Audio, "vol_music", "Music Volume", s.volumeMusic, 255, 4),
    number(Audio, "vol_voice", "Voice Volume", s.volumeVoice, 255, 4),
    number(Audio, "stereo", "Stereo", s.stereo, 1, 1),
    text(Connection, "uri", "Server", s.serverUri),
    text(Connection, "slot", "Slot", s.slot),
    text(Connection, "password", "Password", s.password),
    toggle(Multiworld, "skip_hints", "Skip Zeno Zeno Hints", s.skipHints),
    choice(Multiworld, "race_type_selector", "Race Type Menu", s.raceTypeSelector),
    choice(Multiworld, "boss_music", "Boss Music", s.bossMusic),
    choice(Multiworld, "look_sal", "Sal Look", s.lookSal),
    toggle(Multiworld, "map_flash", "Hub Map Flashing", s.mapFlash),
    toggle(Multiworld, "tracker_partial_colour", "Tracker: Mark Partial Pads", s.trackerPartialColour),
    toggle(Multiworld, "item_box_colours", "Item Box Colours", s.itemBoxColours),
    toggle(Multiworld, "item_box_numbers", "Item Box Numbers", s.itemBoxNumbers),
    toggle(Multiworld, "sanity_numbers", "Crate / Fruit Numbers", s.sanityNumbers),
    choice(Multiworld, "item_feed", "Item Feed", s.itemFeed),
    choice(Multiworld, "ai_difficulty", "AI Difficulty", s.aiDifficulty),
    choice(Multiworld, "death_link", "DeathLink", s.deathLink),
    choice(Multiworld, "dl_send_fall", "Send When I Fall", s.deathLinkSendFall),
    choice(Multiworld, "dl_send_hit", "Send When Hit", s.deathLinkSendHit),
    choice(Multiworld, "dl_send_loss", "Send When I Lose", s.deathLinkSendLoss),
    choice(Multiworld, "trap_duration", "Trap Duration", s.trapDuration),
    toggle(Multiworld, "update_check", "New Version Notice", s.updateCheck),
    toggle(Multiworld, "discord_status", "Discord Status", s.discordStatus),
    text(Discord, "application_id", "Discord Application ID", s.discordApplicationId),
    text(State, "update_last_seen", "Update Last Seen", s.updateLastSeen),
    text(State, "update_declined_version", "Update Declined Version", s.updateDeclinedVersion),
    toggle(State, "setup_done", "Setup Done", s.setupDone),
    toggle(Authoring, "nav_record", "Save AI Lap Recordings", s.navRecord),
    toggle(Authoring, "nav_use_recorded", "Use Recorded AI Laps", s.navUseRecorded),
    toggle(Authoring, "nav_repeat_laps", "Several Laps Per Driver", s.navRepeatLaps),
    toggle(Authoring, "nav_only_mine", "Only My Recordings", s.navOnlyMine),
    text(Authoring, "nav_driver_name", "Driver Name", s.navDriverName),
};
static_assert(std::size(Table) == 73);

}  // namespace

std::span<const ConfigEntry> Config_Table() { return Table; }

const ConfigEntry* Config_Find(std::string_view section, std::string_view key) {
    const auto found = std::find_if(std::begin(Table), std::end(Table), [&](const ConfigEntry& entry) { return section == entry.section && key == entry.key; });
    return found == std::end(Table) ? nullptr : found;
}

void Config_SetText(const ConfigEntry& entry, std::string_view text) {
    const std::size_t length = std::min(text.size(), static_cast<std::size_t>(entry.maximum - 1));
    text.copy(entry.text(), length);
    entry.text()[length] = 0;
}
