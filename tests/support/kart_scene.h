// Karts on a course of the test disc. Each frame runs their steps as the game does.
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
    void hold(int kart, u32 buttons, int steering = 128);  // steering: 0 left, 255 right
    void followLane(int kart, bool drifts = false);        // accelerates and steers along the lane; drifts: also slides through curves
    void step();
    void run(int frames) {
        while (frames-- > 0) step();
    }
    u32 hash() const;  // for comparing two runs: a hash of all karts' data

    int onLane(int kart) const;  // index in `lane` of the node nearest to the kart
    int boostAt = 128;           // followLane presses the boost button when less than this is left of the slide's gauge
    const NavFrame* lane = nullptr;
    int laneFrames = 0;

private:
    void place(Driver& driver, int frame, int side);
};
