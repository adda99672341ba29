// Finds the options' help texts, and holds those that aren't in the table of settings.
#include "menu/text/option_text.h"

#include <algorithm>
#include <iterator>

// clang-format off
static constexpr OptionHelp Help[] = {
    {"voices_us", "Voices from your US disc.", "Others need a PAL or JP disc."},
    {"voices_found_jp", "Japanese disc found in assets.", "Imports when you leave the page."},
    {"voices_found_pal", "PAL disc found in assets.", "Imports when you leave the page."},
    {"voices_needs_jp", "Needs your Japanese VEK .bin", "in assets, then pick it again."},
    {"voices_needs_pal", "Needs your European VEK .bin", "in assets, then pick it again."},
    {"voices_done_jp", "Imported from your Japanese disc.", "Missing lines stay US English."},
    {"voices_done_pal", "Imported from your PAL disc.", "Missing lines stay US English."},
    {"voices_failed", "Import failed, see the log.", "Check the disc image in assets."},
    {"fakedax_no_disc", "Place your Japanese VEK .bin", "in assets, then confirm."},
    {"fakedax_found", "Japanese disc found in assets.", "Confirm to import Fake Dax."},
    {"fakedax_in_use", "Japanese Fake Dax is in use.", "Applied in menus and races."},
    {"fakedax_imported", "Japanese Fake Dax imported.", "Restart the game to use it."},
    {"fakedax_failed", "Import failed, see the log.", "Check the image, then confirm."},
    {"roster_original", "The game's original opponents.", "Applies to Arcade and Cup races."},
    {"roster_unlocked", "Adds racers unlocked in this save.", "Applies to Arcade and Cup races."},
    {"roster_custom", "Unlocked and installed racers.", "Applies to Arcade and Cup races."},
    {"replay_hints", "Hear all hints once more.", ""},
    {"feed_off", "Messages are off.", ""},
    {"box_seed_off", "This seed turned box colours off.", "All AP item boxes stay pink."},
    {"box_no_boxes", "This seed has no AP item boxes.", ""},
    {"box_item_locked", "Colours show once you have", "received their item."},
    {"dl_solo", "No other players in solo.", "DeathLink stays off."},
    {"dl_forced_receive", "This room decides", "what a death does to you."},
    {"dl_send_master_off", "DeathLink is off:", "nothing is sent."},
    {"dl_send_local_mode", "Your own choice,", "whatever the room says."},
    {"room_links", "Links on a room's page", "open in this client."},
    {"room_links_hub", "Set up room links", "on the title screen."},
    {"box_author_hub", "Change this", "on the title screen."},
    {"connect_missing_settings", "Enter a server", "and a slot first."},
    {"deathlink_page", "Deaths that are shared, and traps.", ""},
    {"control_player", "Whose controls these are.", ""},
    {"control_shortcuts", "Keys and buttons", "that work everywhere."},
    {"control_device", "The pad or keyboard", "of this player."},
    {"control_binding", "Press confirm,", "then the new button."},
    {"control_deadzone", "How far the stick moves", "before the kart steers."},
    {"control_steering", "Modern turns fully", "with less of the stick."},
    {"control_restore", "Back to the controls", "that the game came with."},
    {"control_restore_keys", "Resets the keys to drive with", "and those of the shortcuts."},
    {"sound_fx", "Engines, weapons and crowds.", ""},
    {"sound_music", "The songs of tracks and menus.", ""},
    {"sound_voice", "What racers and masks say.", ""},
    {"sound_mode", "Stereo, or the same", "on both sides."},
    {"sound_vibrate", "The pad shakes", "with bumps and hits."},
    {"sound_analog", "How far the stick moves,", "and what it does."},
    {"sound_exit", "Keep these settings", "and go back."},
    {"shortcut_picker", "Press the new key or button.", ""},
    {"shortcut_defaults", "Resets the shortcuts' keys", "and those to drive with."},
};
// clang-format on

std::optional<OptionHelp> Options_FindHelp(std::string_view key) {
    // The table of settings is searched first, so a help text there hides an entry of `Help` with
    // the same key. A setting whose `help1` is null doesn't end the search: its key can still be
    // found in `Help` below. That way a setting can have its text in either place.
    for (const ConfigEntry& entry : Config_Table())
        if (key == entry.key && entry.help1) return OptionHelp{entry.key, entry.help1, entry.help2};
    // Keys in `Help` should be unique. The search runs from top to bottom and stops at the first
    // match, so a second entry with the same key would never be returned. Apart from that, the
    // order of the entries doesn't matter.
    const auto* const found = std::find_if(std::begin(Help), std::end(Help), [&](const OptionHelp& help) { return key == help.key; });
    // The caller gets a copy of three pointers. For an entry of `Help` they point to string
    // literals and stay valid as long as the program runs. A key that is in neither table gives an
    // empty optional.
    return found == std::end(Help) ? std::nullopt : std::optional(*found);
}

// Joins the lines with the line feed that `Menu_DrawHint` takes as the separator of a hint's
// lines. It is added even if the second line is empty: "feed_off" gives "Messages are off."
// followed by a line feed, so callers that compare or measure the text must expect one at its end.
std::string Options_HintFor(std::string_view key) {
    const auto help = Options_FindHelp(key);
    // `line1` must become a string first, because `+` with a plain pointer and a character would
    // only move the pointer. `line2` is read as a C string and mustn't be null; a help text of one
    // line therefore has "" there.
    return help ? std::string(help->line1) + '\n' + help->line2 : "";
}
