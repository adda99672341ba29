#include "menu/text/option_text.h"

#include "core/ids/icon.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/fake_dax_import.h"
#include "game/engine/picture/font.h"
#include "game/engine/text/game_text.h"
#include "psx/disc/voices.h"

#include <algorithm>
#include <cstdlib>
#include <initializer_list>
#include <iterator>
#include <vector>

using namespace ids;

namespace {
struct Choice {
    i32 code;
    const char* text;
};
struct ChoiceList {
    const char* key;
    std::vector<Choice> choices;
    std::size_t otherwise = 0;  // what a code shows that is not listed
};

const std::vector<ChoiceList>& choiceLists() {
    static const std::vector<Choice> sends = {{-1, "SEED"}, {0, "OFF"}, {1, "ON"}};
    static const std::vector<ChoiceList> lists = {
        {"ai_racers", {{0, "ORIGINAL"}, {1, "UNLOCKED"}, {2, "INCLUDE CUSTOM"}}},
        {"pip_stats", {{0, "NTSC-U"}, {1, "PAL"}}},
        {"voices", {{0, "US ENGLISH"}, {1, "UK ENGLISH"}, {2, "FRENCH"}, {3, "GERMAN"}, {4, "SPANISH"}, {5, "ITALIAN"}, {6, "DUTCH"}, {7, "JAPANESE"}}},
        {"aspect_ratio", {{0, "4:3"}, {1, "16:9"}, {2, "16:10"}, {3, "21:9"}}},
        {"render_scale", {{1, "ORIGINAL"}, {2, "2X"}, {3, "3X"}, {4, "4X"}, {0, "NATIVE"}}},
        {"screen_filter", {{0, "SMOOTH"}, {1, "SHARP"}, {2, "SHARP BILINEAR"}, {3, "FXAA"}, {4, "SCANLINES"}, {5, "CRT"}, {6, "LCD"}}},
        {"colour_filter", {{0, "OFF"}, {1, "GREYSCALE"}, {2, "SEPIA"}, {3, "NEGATIVE"}, {4, "VIGNETTE"}, {5, "PROTANOPIA"}, {6, "DEUTERANOPIA"}}},
        {"vsync", {{0, "OFF"}, {1, "ON"}, {2, "ADAPTIVE"}}},
        {"pgeo", {{0, "OFF"}, {3, "TEXTURES"}, {1, "GEOMETRY"}, {2, "FULL"}}},
        {"item_feed", {{1, "ALL"}, {2, "IMPORTANT"}, {0, "OFF"}}},
        {"death_link", {{-1, "SEED"}, {0, "OFF"}, {1, "MASK RESET"}, {2, "MASK RESET"}, {3, "RACE LOSS"}, {4, "WEAPON HIT"}}},
        {"dl_send_fall", sends},
        {"dl_send_hit", sends},
        {"dl_send_loss", sends},
        {"race_type_selector", {{-1, "SEED"}, {1, "ALWAYS"}, {0, "ONLY IF USEFUL"}}},
        {"trap_duration",
         {{10, "10 SEC"}, {15, "15 SEC"}, {20, "20 SEC"}, {25, "25 SEC"}, {30, "30 SEC"}, {45, "45 SEC"}, {60, "60 SEC"}, {90, "90 SEC"}, {0, "FULL RACE"}},
         1},
        {"boss_music", {{0, "BOSS THEME"}, {1, "TRACK"}}},
    };
    return lists;
}

const char* nearestDifficulty(i32 code) {
    constexpr Choice Difficulties[] = {{0, "ORIGINAL"}, {80, "EASY"}, {160, "MEDIUM"}, {240, "HARD"}, {320, "SUPER HARD"}, {640, "ULTRA HARD"}};
    const auto away = [code](const Choice& choice) { return std::abs(i64(choice.code) - code); };
    return std::min_element(std::begin(Difficulties), std::end(Difficulties), [&](const Choice& a, const Choice& b) { return away(a) < away(b); })->text;
}

const char* nameOf(std::string_view key, i32 code) {
    for (const ChoiceList& list : choiceLists()) {
        if (key != list.key) continue;
        const auto found = std::find_if(list.choices.begin(), list.choices.end(), [code](const Choice& choice) { return choice.code == code; });
        return (found == list.choices.end() ? list.choices[list.otherwise] : *found).text;
    }
    return nearestDifficulty(code);
}

// ---- what the seed has for a setting that follows it

std::string seedValue(std::string_view key, const OptionContext& context) {
    constexpr const char* Sends[] = {"dl_send_fall", "dl_send_hit", "dl_send_loss"};
    if (key == "death_link") return nameOf(key, context.seedDeathLink);
    if (key == "race_type_selector") return nameOf(key, context.seedRaceType);
    for (u32 i = 0; i < std::size(Sends); ++i)
        if (key == Sends[i]) return context.seedSends >> i & 1 ? "ON" : "OFF";
    return {};
}

std::string choiceText(const ConfigEntry& entry, const OptionContext& context) {
    const std::string_view key = entry.key;
    const i32 code = entry.number();
    if (code == -1 && context.seedLoaded)
        if (const std::string seed = seedValue(key, context); !seed.empty()) return "SEED: " + seed;
    std::string text = nameOf(key, code);
    if (key == "voices" && code >= 1 && code <= 7 && !Assets_HasLanguageXnf(code)) text += Voices_HasRegionalDisc(code) ? ": IMPORT" : ": NO DISC";
    return text;
}

std::string switchText(const ConfigEntry& entry) {
    constexpr struct {
        std::string_view key;
        const char *on, *off;
    } Names[] = {{"camera_far", "FAR", "NEAR"}, {"hud_speedometer", "SPEEDOMETER", "MAP"}, {"device_aware_labels", "MATCH PAD", "PLAYSTATION"}};
    for (const auto& name : Names)
        if (name.key == entry.key) return entry.flag() ? name.on : name.off;
    return entry.flag() ? "ON" : "OFF";
}

std::string typedText(const ConfigEntry& entry, bool editing) {
    constexpr std::size_t Shown = 20;
    std::string_view text = entry.text();
    const std::string_view key = entry.key;
    if (!editing && text.empty()) return key == "slot" ? "SLOT NAME" : "NOT SET";
    if (!editing && key == "password") return "......";  // nobody reads it over a shoulder, nor how long it is
    if (!editing) return std::string(text.substr(0, Shown));
    const i32 frames = fps60Mode ? Game().frameCount / 2 : Game().frameCount;
    return std::string(text.substr(text.size() - std::min(text.size(), Shown))) + (frames & 16 ? "_" : "");
}

const char* importText() {
    constexpr const char* States[] = {"NO DISC", "IMPORT", "INSTALLED", "RESTART", "RETRY"};
    const std::size_t state = std::size_t(FakeDaxImport_Status());
    return state < std::size(States) ? States[state] : "IMPORT";
}

OptionValue boxColours(const ConfigEntry& entry, i32 mode) {
    if (mode == 3) return {"NO AP BOXES", true};
    if (mode == 1) return {"OFF BY SEED", true};
    if (mode == 2) return {entry.flag() ? "ON UNTIL ITEM" : "OFF"};
    return {switchText(entry)};
}
}  // namespace

OptionValue Options_ValueText(const ConfigEntry& entry, bool editing, const OptionContext& context) {
    const std::string_view key = entry.key;
    if (key == "item_box_colours") return boxColours(entry, context.boxMode);
    if (context.playsSolo && (key == "death_link" || key.starts_with("dl_send_"))) return {"OFF IN SOLO", true};
    switch (entry.kind) {
    case ConfigKind::Action: return {importText()};
    case ConfigKind::Switch: return {switchText(entry)};
    case ConfigKind::Number: return {std::to_string(entry.number()) + "%"};
    case ConfigKind::Text: return {typedText(entry, editing)};
    default: return {choiceText(entry, context)};
    }
}

void Options_DrawValue(const ConfigEntry& entry, i32 x, i32 y, u32* ot, bool editing, const OptionContext& context) {
    const OptionValue value = Options_ValueText(entry, editing, context);
    Font_DrawString(value.text.c_str(), x, y, Font::Small, (value.grey ? TextColour::Grey : TextColour::White) | u32(TextColour::AlignRight), ot);
}

void Options_DrawDescription(const char* label, const char* value, i32 y, u32* ot) {
    constexpr i32 RowWidth = 404, Right = 476;
    constexpr std::size_t MostCharacters = 127;
    const i32 room = RowWidth - Font_MeasureAll(label, Font::Small);
    const std::string whole = Text_FilterDrawable(value, MostCharacters);
    std::string shown = whole;
    for (std::size_t kept = whole.size(); Font_MeasureAll(shown.c_str(), Font::Small) > room && kept > 1;) {
        do --kept;
        while (kept > 1 && whole[kept - 1] == ' ');
        shown = whole.substr(0, whole[kept - 1] == ' ' ? 0 : kept) + "..";
    }
    Font_DrawString(shown.c_str(), Right, y, Font::Small, TextColour::White | TextColour::AlignRight, ot);
}
