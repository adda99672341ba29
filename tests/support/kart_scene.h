// Karts that drive on a course of the test disc: each frame runs their steps as the game does.
#pragma once
#include "core/ids/pad.h"
#include "game/engine/driver.h"
#include "game/engine/formats/nav_path.h"
#include "tests/support/fresh_game.h"

class KartScene : public FreshLevel {
public:
    explicit KartScene(int level, int karts = 1, bool sixtyFrames = false);
    ~KartScene();

    Driver& kart(int i) { return *Game().drivers[i]; }
    void hold(int kart, u32 buttons, int steering = 128);  // 0 left, 255 right
    void followLane(int kart, bool drifts = false);        // gas, and the stick towards the lane ahead
    void step();
    void run(int frames) {
        while (frames-- > 0) step();
    }
    u32 hash() const;  // of all karts

    int onLane(int kart) const;  // the nearest frame of the first lane
    int boostAt = 128;           // what is left of the slide's gauge when followLane presses for a boost
    const NavFrame* lane = nullptr;
    int laneFrames = 0;

private:
    void place(Driver& driver, int frame, int side);
};
