// Puts karts on a track of the test disc, without the rest of a race.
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
    void hold(int kart, u32 buttons, int steering = 128);  // the buttons stay held until the next call; `steering`: 0 left, 128 straight ahead, 255 right
    void followLane(int kart, bool drifts = false);        // call before each frame; `drifts`: slides through sharp curves
    void step();
    void run(int frames) {
        while (frames-- > 0) step();
    }
    u32 hash() const;  // for comparing two runs: a hash of all karts' data

    int onLane(int kart) const;  // index in `lane` of the node nearest to the kart
    int boostAt = 128;           // in a slide, `followLane` presses the boost button when fewer than this many ticks are left for a boost
    const NavFrame* lane = nullptr;
    int laneFrames = 0;

private:
    void place(Driver& driver, int frame, int side);
};
