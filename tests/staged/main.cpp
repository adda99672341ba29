// The whole program as the player has it, on a stage of the tests: `vek_staged` reads the file named by VEK_STAGE, then runs the program's own main.
//
//   {"hosts": {"NAME": {"port": 12345, "authority": "FILE.pem"}},           who answers for a host, on this machine
//    "pads": ["NAME", ..],                                                   gamepads that are plugged in
//    "room": {"address": "ws://127.0.0.1:12345", "player": "NAME"},         a room of the multiworld that is joined at once
//    "known": {"levelKeys": {"FROM": "TO"}, ..., "files": [{...}], ...}}    rows of tracks/store/known_tracks.h, by the names that they have there
//
// The program itself has no such switch.
#include "ap/session/ap_session.h"
#include "ap/session/session.h"
#include "ap/session/ws.h"
#include "platform/http.h"
#include "tests/support/virtual_pad.h"
#include "tracks/store/known_tracks.h"

#include <cstdlib>
#include <deque>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

#define main Program_Main
#include "src/main.cpp"
#undef main

using nlohmann::json;

static std::string_view textOf(const json& object, const char* name) {  // lies in the stage's own text
    const auto found = object.find(name);
    return found == object.end() ? std::string_view() : std::string_view(found->get_ref<const std::string&>());
}

template <class Row, class Read> static void fill(std::span<const Row>& table, const json& stage, const char* name, Read read) {
    if (!stage.contains(name)) return;
    static std::deque<std::vector<Row>> kept;
    std::vector<Row>& rows = kept.emplace_back();
    for (const auto& [key, value] : stage[name].items()) rows.push_back(read(key, value));
    table = rows;
}

static KnownText readText(const std::string& from, const json& to) { return {from, to.get_ref<const std::string&>()}; }

static KnownTrackFiles readFiles(const std::string&, const json& row) {
    return {.source = row.value("patchSha256", "").empty() ? KnownSource::TrackService : KnownSource::DiscPatch,
            .levSha256 = textOf(row, "levSha256"),
            .vrmSha256 = textOf(row, "vrmSha256"),
            .name = textOf(row, "name"),
            .patchSha256 = textOf(row, "patchSha256"),
            .origin = textOf(row, "origin"),
            .archiveIndex = row.value("archiveIndex", 0),
            .serviceTrackId = row.value("serviceTrackId", 0),
            .levMediaId = row.value("levMediaId", 0),
            .vrmMediaId = row.value("vrmMediaId", 0)};
}

static void fillKnownTracks(const json& stage) {
    fill(g_knownTracks.levelKeys, stage, "levelKeys", readText);
    fill(g_knownTracks.roadKeys, stage, "roadKeys", readText);
    fill(g_knownTracks.aliases, stage, "aliases", readText);
    fill(g_knownTracks.titles, stage, "titles", readText);
    fill(g_knownTracks.levelTitles, stage, "levelTitles", readText);
    fill(g_knownTracks.files, stage, "files", readFiles);
    if (stage.contains("retailDiscSha256")) g_knownTracks.retailDiscSha256 = textOf(stage, "retailDiscSha256");
}

static void plugIn(const json& names) {
    static std::deque<VirtualPad> pads;
    SDL_InitSubSystem(SDL_INIT_JOYSTICK);
    for (const json& name : names) pads.emplace_back(name.get_ref<const std::string&>().c_str());
}

// A fast run would be another one each time, depending on how many frames an answer takes. So the game waits for the room, which then
// answers in the same frame every time, and a lost line comes back after as many frames as it takes seconds to a player.
static void joinRoom(const json& room, const char* program) {
    std::filesystem::current_path(std::filesystem::path(program).parent_path());  // where its log lies
    ApSession_Reconnect(room["address"], room["player"], "");
    g_session.line.client->clock = [] {
        static u32 looks;  // one a frame
        return ++looks * 33;
    };
}

int main(int argc, char** argv) {
    constexpr int LongestAnswer = 60000;
    static const json* stage = nullptr;  // for good, since the tables point into it
    if (const char* path = std::getenv("VEK_STAGE")) {
        std::ifstream file(path);
        stage = new json(json::parse(file));
        const json hosts = stage->value("hosts", json::object());
        for (const auto& [name, host] : hosts.items()) Http_MapHost(name, "127.0.0.1", host["port"], host["authority"]);
        if (stage->contains("known")) fillKnownTracks((*stage)["known"]);
        wslink::g_times.answer = LongestAnswer;  // of any room
        if (stage->contains("pads")) plugIn((*stage)["pads"]);
        if (stage->contains("room")) joinRoom((*stage)["room"], argv[0]);
    }
    return Program_Main(argc, argv);
}
