/*
 * Turns the runtime's output lines into typed events, and its error kinds into messages for the
 * player. `Solo_ParseEvent` gives an event of kind None for a line that it can't use, so callers
 * need only check the kind. `SoloJob_ReadPlayers` checks the player lists inside such objects and
 * accepts a list as a whole or not at all. Nothing here keeps state between calls.
 */
#include "solo/runtime_events.h"
#include "core/json_bounded.h"

#include <algorithm>
#include <iterator>

using nlohmann::json;

// An unknown name gives None, so `Solo_ParseEvent` drops the line just like one that isn't an
// event.
static SoloEventKind kindOf(const json& object) {
    struct Name {
        std::string_view text;
        SoloEventKind kind;
    };
    static constexpr Name Names[] = {{"progress", SoloEventKind::Progress}, {"result", SoloEventKind::Result}, {"error", SoloEventKind::Error},
                                     {"ready", SoloEventKind::Ready},       {"saved", SoloEventKind::Saved},   {"stopped", SoloEventKind::Stopped}};
    const std::string name = Json_Text(object, "event");
    const auto found = std::find_if(std::begin(Names), std::end(Names), [&](const Name& one) { return one.text == name; });
    return found == std::end(Names) ? SoloEventKind::None : found->kind;
}

// A Ready event is of use only with a port, a seed name and a slot. A missing port is read as 0,
// which is outside 1 to 65535 and so fails.
static bool canBeJoined(const json& ready) {
    const i32 port = Json_Int(ready, "port", 0);
    return port >= 1 && port <= 65535 && !Json_Text(ready, "seed_name").empty() && !Json_Text(ready, "slot").empty();
}

SoloEvent Solo_ParseEvent(std::string_view line, std::size_t longest) {
    // Ordinary text lines are turned away here without the cost of parsing them.
    if (!line.starts_with('{')) return {};
    auto object = Json_ParseBounded(line, longest);
    if (!object) return {};
    const SoloEventKind kind = kindOf(*object);
    if (kind == SoloEventKind::None || (kind == SoloEventKind::Ready && !canBeJoined(*object))) return {};
    return {kind, std::move(*object)};
}

// The name and the slot id are required. The counts are optional, with -1 for an unknown number of
// checks, and `goal` is set only by a literal true.
static std::optional<SoloPlayerRecord> readPlayer(const json& from) {
    constexpr std::size_t LongestName = 63;
    SoloPlayerRecord player = {.name = Json_Text(from, "name"), .slotId = Json_Int(from, "slot_id", 0)};
    if (player.name.empty() || player.name.size() > LongestName || player.slotId < 1) return {};
    player.locationsTotal = Json_Int(from, "locations_total", 0);
    player.checksDone = Json_Int(from, "checks_done", -1);
    player.goal = Json_Member(from, "goal") == json(true);
    return player;
}

// One bad entry empties the whole result, since a partial list would give wrong player positions
// and counts. Two players with slot id 1, or with the same name, are refused in this way.
std::vector<SoloPlayerRecord> SoloJob_ReadPlayers(const json& from) {
    constexpr std::size_t Most = 4;
    if (!from.is_array() || from.empty() || from.size() > Most) return {};
    std::vector<SoloPlayerRecord> players;
    for (const json& one : from) {
        const auto player = readPlayer(one);
        const auto isSame = [&](const SoloPlayerRecord& other) { return other.slotId == player->slotId || other.name == player->name; };
        // The test for a missing player has to come first, because `isSame` reads through
        // `player`.
        if (!player || std::any_of(players.begin(), players.end(), isSame)) return {};
        players.push_back(*player);
    }
    return players;
}

std::string SoloFailureText(std::string_view kind, std::string_view message) {
    struct Text {
        std::string_view kind, message;
    };
    static constexpr std::string_view Damaged = "Solo runtime is damaged. Reinstall or update the client.",
                                      NotGenerated = "This combination could not be generated. Try again or change options.";
    static constexpr Text Texts[] = {{"runtime", Damaged},       {"internal", Damaged},
                                     {"start", Damaged},         {"fill", NotGenerated},
                                     {"generate", NotGenerated}, {"timeout", "Generation took too long. Try fewer custom tracks or a smaller preset."}};
    // This has to come before the table, whose entry for "runtime" would replace the specific
    // advice with the general text.
    if (kind == "runtime" && message.starts_with("vek.apworld is missing"))
        return "vek.apworld is missing from the game folder. Put it back next to the game: copy it, do not move it. Lost it? Reinstall or update the client.";
    for (const Text& text : Texts)
        if (text.kind == kind) return std::string(text.message);
    // Kinds outside the table show the runtime's own message if there is one. So "foreign" gets
    // its fixed text only when the message is empty.
    if (!message.empty()) return std::string(message);
    return kind == "foreign" ? "Another program is using the solo port." : "The solo runtime refused this.";
}
