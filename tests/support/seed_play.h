// A made seed in the real program: the player's folder, his room, and a server for each run.
#pragma once
#include "tests/ap/contract/seed_room.h"
#include "tests/support/play_folder.h"

#include <gtest/gtest.h>

int timesIn(const std::string& text, const std::string& part);

class SeedPlay : public testing::Test {
protected:
    PlayFolder play;
    ScriptedRoom room;
    seed::Made made;

    void seat(const seed::Switches& switches);
    void give(i64 item, int count = 1);
    static constexpr int BoxesOnWay = 6, BoxesOfTrack = 13;  // a seed has so many there
    void placeBoxesOnWay() const;                            // on the first track, where the autopilot cuts the corners; the others stand in the middle
    void join(const ScriptedServer& server) const;           // the program is in the room from its start
    ProgramEnd run(const std::vector<std::string>& variables);
    std::string log() const { return play.read("vek-ap.log"); }
    int timesGoalWasTold();
};
