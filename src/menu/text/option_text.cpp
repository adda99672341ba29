/*
 * Turns the current value of a setting into the short text of its row and decides whether that
 * text is grey. Values that the seed or solo play overrules are handled first; the kind of the
 * setting then selects how its value is written. Most of the game's state comes in through
 * `OptionContext`, while the frame counter, the voice files and the state of the import are asked
 * for directly.
 */
#include "menu/text/option_text.h"

#include "core/ids/icon.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/fake_dax_import.h"
#include "game/engine/picture/font.h"
#include "game/engine/text/game_text.h"
#include "psx/disc/voices.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
const char* nameOf(const ConfigEntry& entry, i32 code) { return entry.choices[Config_ChoiceOf(entry, code)].text; }

std::string seedValue(const ConfigEntry& entry, const OptionContext& context) {
    const std::string_view key = entry.key;
    constexpr const char* Sends[] = {"dl_send_fall", "dl_send_hit", "dl_send_loss"};
    if (key == "death_link") return nameOf(entry, context.seedDeathLink);
    if (key == "race_type_selector") return nameOf(entry, context.seedRaceType);
    // Bit i of `seedSends` belongs to `Sends[i]`: with 5, falls and losses are "ON" and hits are
    // "OFF".
    for (u32 i = 0; i < std::size(Sends); ++i)
        if (key == Sends[i]) return context.seedSends >> i & 1 ? "ON" : "OFF";
    return {};
}

std::string choiceText(const ConfigEntry& entry, const OptionContext& context) {
    const std::string_view key = entry.key;
    const i32 code = key == "ai_difficulty" ? context.difficulty.value_or(entry.number()) : entry.number();
    // With code -1 the seed decides, so its value is shown after "SEED: ". A setting that
    // `seedValue` doesn't know gives an empty string and falls through to the name of its own
    // choice.
    if (code == -1 && context.seedLoaded)
        if (const std::string seed = seedValue(entry, context); !seed.empty()) return "SEED: " + seed;
    std::string text = nameOf(entry, code);
    if (key == "voices" && code >= 1 && code <= 7 && !Assets_HasLanguageXnf(code)) text += Voices_HasRegionalDisc(code) ? ": IMPORT" : ": NO DISC";
    return text;
}

std::string switchText(const ConfigEntry& entry) { return entry.flag() ? entry.on : entry.off; }

std::string typedText(const ConfigEntry& entry, bool editing) {
    constexpr std::size_t Shown = 20;
    std::string_view text = entry.text();
    const std::string_view key = entry.key;
    if (!editing && text.empty()) return key == "slot" ? "SLOT NAME" : "NOT SET";
    if (!editing && key == "password") return "......";  // hides the password and its length
    if (!editing) return std::string(text.substr(0, Shown));
    // While the player types, the end of the text is shown, so that new characters stay visible:
    // of 25 characters, the first 5 are left out. `std::min` keeps the unsigned subtraction from
    // wrapping if the text is shorter than `Shown`.
    return std::string(text.substr(text.size() - std::min(text.size(), Shown))) + (Globals().frameCounter & frames(16) ? "_" : "");
}

const char* importText() {
    constexpr const char* States[] = {"NO DISC", "IMPORT", "INSTALLED", "RESTART", "RETRY"};
    // A negative status becomes a huge number here, so the one comparison below covers both ends
    // of the table.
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
