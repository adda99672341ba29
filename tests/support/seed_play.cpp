/*
 * Makes a seed, seats it in a scripted room, and lets the real program play against a server for
 * that room. `room` links the steps: `seat` and `give` fill it, `run` serves it, and
 * `timesGoalWasTold` reads the commands that it received.
 */
#include "tests/support/seed_play.h"

#include "ap/runtime/box_placements.h"

#include <algorithm>
#include <fstream>

int timesIn(const std::string& text, const std::string& part) {
    int count = 0;
    // The search goes on one character later, so matches may overlap: "aaa" contains "aa" twice.
    for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
    return count;
}

void SeedPlay::seat(const seed::Switches& switches) {
    made = seed::Make(switches);
    seed::Seat(room, made, seed::Place(made));
}

void SeedPlay::give(i64 item, int count) {
    while (count-- > 0) room.slot(1).items.push_back({.item = item, .location = -1, .player = 0, .flags = 1});
}

void SeedPlay::placeBoxesOnWay() const {
    constexpr int Places[BoxesOnWay][2] = {{1403, -2362}, {2421, -2171}, {4154, 89}, {2195, 2057}, {-921, 2119}, {-3489, -1515}};
    std::ofstream file(play / BoxFileName);
    const auto put = [&file](int x, int z) { file << "{\"level_id\": 0, \"pos\": [" << x << ", 0, " << z << "], \"rot_y\": 0}\n"; };
    for (const auto& [x, z] : Places) put(x, z);
    // Boxes 6 to 12 go to x = 600 to 1200 at z = 0, which brings the file to 13 lines.
    for (int other = BoxesOnWay; other < BoxesOfTrack; ++other) put(100 * other, 0);
}

void SeedPlay::join(const ScriptedServer& server) const { play.stage({{"room", {{"address", server.address()}, {"player", "Player"}}}}); }

ProgramEnd SeedPlay::run(const std::vector<std::string>& variables) {
    // The server comes first because `join` needs its address, and it lives until the program has
    // ended.
    ScriptedServer server(room);
    join(server);
    return play.play(variables);
}

int SeedPlay::timesGoalWasTold() {
    constexpr int GoalReached = 30;
    const auto told = room.commands("StatusUpdate");
    return int(std::ranges::count_if(told, [](const auto& command) { return command["status"] == GoalReached; }));
}
