// A field of computer karts on a course of the test disc; nobody draws, and no clock but the frames runs.
#pragma once
#include "tests/support/fresh_game.h"

class RobotRace : public FreshLevel {
public:
    explicit RobotRace(int level, u32 seed = 1, u32 moreModes = 0, int sixtyFrames = 0);
    ~RobotRace();

    void step();
    int run(int laps, int mostFrames);      // until every kart has driven them; the frames it took, or mostFrames
    u64 hash() const { return positions; }  // of every kart in every frame

    int fastest = 0;  // Driver::pathSpeed of any kart
    int frames = 0;

private:
    u64 positions = 14695981039346656037u;
};
