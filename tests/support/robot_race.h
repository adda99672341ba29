// A race of computer karts on the test disc, without drawing and independent of the clock.
#pragma once
#include "tests/support/fresh_game.h"

class RobotRace : public FreshLevel {
public:
    explicit RobotRace(int level, u32 seed = 1, u32 moreModes = 0, int sixtyFrames = 0);
    ~RobotRace();

    void step();
    int run(int laps, int mostFrames);      // runs until every kart has driven the laps, or `frames` reaches `mostFrames`; returns `frames`
    u64 hash() const { return positions; }  // for comparing two runs: a hash of every kart's position in every frame

    int fastest = 0;  // highest speed of any kart, in the unit of `Driver::pathSpeed`
    int frames = 0;

private:
    u64 positions = 14695981039346656037u;
};
