// A room of the tests' multiworld server as a separate program: vek_room STATE.json SEED-NAME RANDOM FIRST-PORT LAST-PORT PASSWORD PLAYER..
#include "tests/ap/contract/seed_files.h"
#include "tests/ap/contract/seed_room.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <memory>

using nlohmann::json;

// The tracks come from room.json beside the state file, so out/state.json leads to out/room.json.
// A missing file and a missing member both mean no custom tracks.
static json customTracks(const std::string& state) {
    std::ifstream file(std::filesystem::path(state).replace_filename("room.json"));
    return file ? json::parse(file).value("custom_tracks", json::array()) : json::array();
}

// Takes the files by position, not by role: the lev must be first and the vrm second. Only
// `checkpoints` may be absent and then counts as 0; the const operator[] used for the others
// doesn't check for a missing key.
static LevelReport reportOf(const json& track) {
    const json &files = track["files"], &capabilities = track["capabilities"];
    LevelReport report;
    report.levSha256 = files[0]["sha256"];
    report.vrmSha256 = files[1]["sha256"];
    report.levBytes = files[0]["bytes"];
    report.vrmBytes = files[1]["bytes"];
    LevelCounts& counts = report.counts;
    counts.checkpoints = capabilities.value("checkpoints", 0u);
    counts.weaponCrates = capabilities["weapon_crates"];
    counts.fruitCrates = capabilities["fruit_crates"];
    counts.looseFruit = capabilities["loose_fruit"];
    // A yes or no becomes a count of 1 or 0 here, so the number tells that there are pads, not how
    // many.
    counts.superTurboPadQuads = capabilities["super_turbo_pads"] == true;
    counts.lanes = capabilities["ai_nav"] == true;
    return report;
}

static seed::Made makeSeed(u32 random, const json& tracks) {
    seed::Switches switches = seed::Smallest();
    switches.random = random;
    switches.customTracks = !tracks.empty();
    switches.padClient = true;  // allows starting a race from the tracker
    seed::Made made = seed::Make(switches);
    if (!tracks.empty()) seed::UseFiles(made, 0, reportOf(tracks[0]));
    return made;
}

// The players share one seed but get different placements: with random 5 and two names, slot 1 is
// placed with 5 and slot 2 with 6.
static void seatPlayers(ScriptedRoom& room, u32 random, const json& tracks, int count, char** names) {
    const seed::Made made = makeSeed(random, tracks);
    for (int i = 0; i < count; ++i) seed::Seat(room, made, seed::Place(made, random + u32(i)), i + 1, names[i]);
}

// Holds the room's lock because the server is still running when main calls this. Items are stored
// as arrays in the order item, location, player, flags, which load reads back by index.
static void save(ScriptedRoom& room, const std::string& path) {
    const std::lock_guard lock(room.lock);
    json slots = json::array();
    for (const ScriptedSlot& slot : room.slots) {
        json items = json::array();
        for (const ScriptedItem& item : slot.items) items.push_back({item.item, item.location, item.player, item.flags});
        slots.push_back({{"checked", slot.checked}, {"missing", slot.missing}, {"items", items}});
    }
    std::ofstream(path) << json{{"slots", slots}, {"storage", room.storage}};
}

// Must run after seatPlayers, since it fills existing slots by index, and before serve, since it
// takes no lock. Without a state file the fresh seats stay.
static void load(ScriptedRoom& room, const std::string& path) {
    std::ifstream file(path);
    if (!file) return;
    const json state = json::parse(file);
    room.storage = state["storage"].get<std::map<std::string, json>>();
    for (std::size_t i = 0; i < room.slots.size(); ++i) {
        const json& from = state["slots"][i];
        ScriptedSlot& slot = room.slots[i];
        slot.checked = from["checked"].get<std::set<i64>>();
        slot.missing = from["missing"].get<std::set<i64>>();
        slot.items.clear();
        for (const json& item : from["items"]) slot.items.push_back({item[0], item[1], item[2], item[3]});
    }
}

static std::unique_ptr<ScriptedServer> serve(ScriptedRoom& room, int first, int last) {
    for (int port = first; port <= last; ++port) {
        try {
            return std::make_unique<ScriptedServer>(room, port);
        } catch (const std::exception&) {}  // the port belongs to another program
    }
    return nullptr;
}

int main(int argc, char** argv) {
    constexpr int FirstPlayer = 7;
    // argv[1] to argv[6] are the fixed arguments, so at least one player name must follow at
    // argv[7].
    if (argc <= FirstPlayer) return 2;
    const std::string state = argv[1];
    ScriptedRoom room;
    room.keepCommands = false;
    room.seed = argv[2];
    room.password = argv[6];
    seatPlayers(room, u32(std::strtoul(argv[3], nullptr, 10)), customTracks(state), argc - FirstPlayer, argv + FirstPlayer);
    load(room, state);
    const auto server = serve(room, std::atoi(argv[4]), std::atoi(argv[5]));
    if (!server) return 3;
    // std::endl flushes, so a parent that reads through a pipe learns the port at once.
    std::cout << json{{"port", server->port()}} << std::endl;
    // End of input stops the loop just as /exit does, so the room is also saved when the other
    // side closes the pipe.
    for (std::string line; std::getline(std::cin, line) && line != "/exit";)
        if (line == "/save") save(room, state);
    save(room, state);
}
