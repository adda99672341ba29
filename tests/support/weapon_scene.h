// Karts on a track, for tests of weapons. The test presses the karts' buttons.
#pragma once
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "game/world/weapons/drop_list.h"
#include "game/world/weapons/weapon_use.h"
#include "tests/support/kart_scene.h"

#include <string>

void Weapons_GiveModels();  // gives every kind of object an empty model, so that weapons can create their objects

struct PoolUse {
    int threads, instances, objects, rain;
    bool operator==(const PoolUse&) const = default;
};
PoolUse Pools_InUse();

class WeaponScene : public KartScene {
public:
    explicit WeaponScene(int karts = 2, bool sixtyFrames = false, int level = 0);

    void step();  // moves the karts, weapons and other objects by one frame
    void run(int frames) {
        while (frames-- > 0) step();
    }
    void makeRobot(int kart);
    void lead(int kart);  // puts this kart in first place; the others get the places behind in the order of their numbers
    void arm(int kart, int weapon, int fruit = 0);
    void use(int kart, int weapon, u32 flags = 0);                // gives the kart the weapon and uses it
    void putAhead(int kart, int of, int distance, int side = 0);  // puts `kart` ahead of the kart `of`, on the ground and without speed

    // such as "blown 2400", where the number is the ticks that were left before the last step
    std::string suffered(int kart) const;
    Thread* find(int bucket, int model);  // also searches child threads; null: none
    int frames(int count) const { return fps60Mode ? 2 * count : count; }
    PoolUse inUse() const { return Pools_InUse(); }
};
