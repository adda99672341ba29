// For tests in which the real program plays a seed that the test has made.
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
    static constexpr int BoxesOnWay = 6, BoxesOfTrack = 13;  // numbers of boxes on the autopilot's way, and on the whole track
    void placeBoxesOnWay() const;                            // puts `BoxesOnWay` boxes of the first track where the autopilot drives
    void join(const ScriptedServer& server) const;           // makes the program join the room at its start
    ProgramEnd run(const std::vector<std::string>& variables);
    std::string log() const { return play.read("vek-ap.log"); }
    int timesGoalWasTold();
};
