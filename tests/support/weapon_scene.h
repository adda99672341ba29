// Karts on a course with everything that weapons need: models, the threads' own frames, and computer-driven opponents that stand.
#pragma once
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/world/weapons/drop_list.h"
#include "game/world/weapons/weapon_use.h"
#include "tests/support/kart_scene.h"

#include <string>

void Weapons_GiveModels();  // every row of the table, as models without a shape

struct PoolUse {
    int threads, instances, objects, rain;
    bool operator==(const PoolUse&) const = default;
};
PoolUse Pools_InUse();

class WeaponScene : public KartScene {
public:
    explicit WeaponScene(int karts = 2, bool sixtyFrames = false, int level = 0);

    void step();  // karts and all threads
    void run(int frames) {
        while (frames-- > 0) step();
    }
    void makeRobot(int kart);
    void lead(int kart);  // the others keep their order behind it
    void arm(int kart, int weapon, int fruit = 0);
    void use(int kart, int weapon, u32 flags = 0);                // holds and uses it
    void putAhead(int kart, int of, int distance, int side = 0);  // on the ground, standing

    std::string suffered(int kart) const;  // its state and the timer as it was set; empty when nothing has happened
    Thread* find(int bucket, int model);   // null when there is none
    int frames(int count) const { return fps60Mode ? 2 * count : count; }
    PoolUse inUse() const { return Pools_InUse(); }
};
