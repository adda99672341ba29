// The real program with simulated surroundings: `vek_staged` reads the file that VEK_STAGE names, then runs the program's own main.
//
//   {"hosts": {"NAME": {"port": 12345, "authority": "FILE.pem"}},           servers on this computer that answer for these hosts
//    "pads": ["NAME", ..],                                                   connected gamepads
//    "room": {"address": "ws://127.0.0.1:12345", "player": "NAME"},         a multiworld room that the program joins at its start
//    "known": {"levelKeys": {"FROM": "TO"}, ..., "files": [{...}], ...}}    rows for the tables in tracks/store/known_tracks.h, with the names used there
//
// The released program doesn't contain this code.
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

static std::string_view textOf(const json& object, const char* name) {  // points into `object`, which must live on; empty if the member is missing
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

// Joins the room. The client's clock doesn't follow real time, so that a fast run has the same result as real play.
static void joinRoom(const json& room, const char* program) {
    std::filesystem::current_path(std::filesystem::path(program).parent_path());  // the log is written to the working folder
    ApSession_Reconnect(room["address"], room["player"], "");
    g_session.line.client->clock = [] {
        static u32 looks;  // while disconnected, the client usually reads this clock once a frame; each reading counts as 33 ms
        return ++looks * 33;
    };
}

int main(int argc, char** argv) {
    constexpr int LongestAnswer = 60000;
    static const json* stage = nullptr;  // must live on, because the tables point into the object
    if (const char* path = std::getenv("VEK_STAGE")) {
        std::ifstream file(path);
        stage = new json(json::parse(file));
        const json hosts = stage->value("hosts", json::object());
        for (const auto& [name, host] : hosts.items()) Http_MapHost(name, "127.0.0.1", host["port"], host["authority"]);
        if (stage->contains("known")) fillKnownTracks((*stage)["known"]);
        wslink::g_times.answer = LongestAnswer;  // ms
        if (stage->contains("pads")) plugIn((*stage)["pads"]);
        if (stage->contains("room")) joinRoom((*stage)["room"], argv[0]);
    }
    return Program_Main(argc, argv);
}
