/*
 * Makes one package of a finished seed match existing files: it swaps the old digests for the
 * measured ones throughout the seed's JSON text, then writes sizes and counts into the parsed
 * result.
 */
#include "tests/ap/contract/seed_files.h"

// `from` must not be empty. Stepping over `to` keeps inserted text from being searched again.
static void replaceAll(std::string& text, const std::string& from, const std::string& to) {
    for (std::size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) text.replace(at, from.size(), to);
}

void seed::UseFiles(Made& made, int number, const LevelReport& files) {
    const std::size_t index = std::size_t(number);
    std::string text = made.slotData.dump();
    const json pins = made.plan()["packages"][index]["files"];
    replaceAll(text, pins[0]["sha256"], files.levSha256);
    replaceAll(text, pins[1]["sha256"], files.vrmSha256);
    made.slotData = json::parse(text);

    // Looked up after the parse, which replaces the whole JSON tree and would leave an earlier
    // reference dangling.
    json& package = made.plan()["packages"][index];
    package["files"][0]["bytes"] = files.levBytes;
    package["files"][1]["bytes"] = files.vrmBytes;
    const LevelCounts& level = files.counts;
    package["capabilities"].update({{"super_turbo_pads", level.superTurboPadQuads > 0},
                                    {"weapon_crates", level.weaponCrates},
                                    {"fruit_crates", level.fruitCrates},
                                    {"loose_fruit", level.looseFruit},
                                    {"checkpoints", level.checkpoints},
                                    {"ai_nav", level.lanes > 0}});
}
