/*
 * Builds a menu row from one settings entry: its label, value, help text and the handlers that
 * suit its kind. Value, help and greyness are worked out when the row is made, so a later change
 * shows only in a newly made row. The handlers hold a reference to the entry, which must therefore
 * outlive the row. Changes to switches and stepped values are followed by a refresh of the
 * picture, while typed text is stored and written to the settings file.
 */
#include "menu/pages/setting_row.h"

#include "core/settings.h"
#include "game/engine/loading/fake_dax_import.h"
#include "menu/asks.h"
#include "menu/pages/option_context.h"
#include "menu/pages/settings_steps.h"
#include "menu/text/option_text.h"
#include "menu/text/ui_text.h"
#include "psx/disc/voices.h"

// A step that changes nothing means the last choice is reached; it then steps back until that
// changes nothing either. With choices 0, 1, 2 and 2 in force, the steps give 2, 1, 0, 0, and 0
// stays. It starts from the value in force because `Settings_StepValue` compares with that, and
// for the difficulty it can differ from the stored one.
static void stepAround(const ConfigEntry& item) {  // takes the next value, and after the last one the first
    i32 last = Settings_InForce(item.number());
    if (Settings_StepValue(item.number(), 1) != last) return;
    for (i32 now; (now = Settings_StepValue(item.number(), -1)) != last;) last = now;
}

static PageField fieldOf(const ConfigEntry& item) {
    const std::string_view key = item.key;
    // Looked up when the row is made, so capitals are marked only if a slot name was already
    // there.
    const bool isSlot = key == "slot", isNamed = isSlot && item.text()[0];
    return {.text = item.text(),
            .capacity = item.maximum,
            .secret = key == "password",
            .marksCapitals = isNamed,
            .takesAllLetters = isSlot,
            .done = [&item](std::string_view text) {
                // Stored first, so that the file is written with the new text.
                Config_TypeText(item, text);
                ConfigIni_Save();
            }};
}

// The first match wins: a failed import is reported even if the disc is there, and language 0
// needs none of the checks.
static const char* voicesHelp(i32 language) {
    constexpr i32 Japanese = 7;
    const bool isJapanese = language == Japanese;
    if (!language) return "voices_us";
    if (Assets_HasLanguageXnf(language)) return isJapanese ? "voices_done_jp" : "voices_done_pal";
    if (Voices_LanguageStatus(language) == VoiceImport::Failed) return "voices_failed";
    if (Voices_HasRegionalDisc(language)) return isJapanese ? "voices_found_jp" : "voices_found_pal";
    return isJapanese ? "voices_needs_jp" : "voices_needs_pal";
}

static const char* fakeDaxHelp() {
    // Index: FakeDaxStatus.
    constexpr const char* Keys[] = {"fakedax_no_disc", "fakedax_found", "fakedax_in_use", "fakedax_imported", "fakedax_failed"};
    // A new status needs a key at the same position, or this reads past the end.
    return Keys[std::size_t(FakeDaxImport_Status())];
}

static const char* rosterHelp(i32 roster) { return roster == 0 ? "roster_original" : roster == 1 ? "roster_unlocked" : "roster_custom"; }

// Key of the help text: what the setting does, or why the setting has no effect now.
static std::string_view helpKey(const ConfigEntry& item, const OptionContext& now) {
    const std::string_view key = item.key;
    // The order of the tests below decides which reason is shown. In a solo game a "dl_send_"
    // setting gets "dl_solo" even while death link is off, because that test comes first.
    const bool isSend = key.starts_with("dl_send_");
    if (key == "voices") return voicesHelp(item.number());
    if (key == "fakedax_jp") return fakeDaxHelp();
    if (key == "ai_racers") return rosterHelp(item.number());
    if (key == "item_feed" && !item.number()) return "feed_off";
    if (key == "item_box_colours" && now.boxMode) return now.boxMode == 1 ? "box_seed_off" : now.boxMode == 2 ? "box_item_locked" : "box_no_boxes";
    if (key == "death_link" && now.seedLoaded && !now.playsSolo && item.number() < 0) return "dl_forced_receive";
    if (now.playsSolo && (isSend || key == "death_link")) return "dl_solo";
    if (isSend && !g_settings.deathLink) return "dl_send_master_off";
    return isSend && item.number() >= 0 ? "dl_send_local_mode" : key;
}

// Wraps a change so that the picture shows the result immediately: nobody can choose a colour filter without seeing it.
template <class Change> static auto atOnce(Change change) {
    // The change is copied, since the handler outlives this call. The open parameter list serves
    // both `choose`, which passes nothing, and `step`, which passes a direction.
    return [change](auto... by) {
        change(by...);
        App_ApplyPicture();
    };
}

PageRow SettingRow(const ConfigEntry& item) {
    const OptionContext now = Options_ContextNow();
    const OptionValue value = Options_ValueText(item, false, now);
    PageRow row = {.label = item.label, .value = value.text, .hint = UiText_MapPadGlyphs(Options_HintFor(helpKey(item, now))), .grey = value.grey};
    switch (item.kind) {
    case ConfigKind::Switch:
        row.choose = atOnce([&item] { item.flag() = !item.flag(); });
        // A step sets the switch by its direction, so repeating it changes nothing, whereas
        // choosing toggles.
        row.step = atOnce([&item](i32 by) { item.flag() = by > 0; });
        break;
    case ConfigKind::Text: row.field = fieldOf(item); break;
    case ConfigKind::Action: row.choose = [] { FakeDaxImport_Run(); }; break;
    // Choosing goes round from the last value to the first, but stepping stops at either end.
    default: row.choose = atOnce([&item] { stepAround(item); }); row.step = atOnce([&item](i32 by) { Settings_StepValue(item.number(), by); });
    }
    return row;
}
