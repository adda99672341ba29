/*
 * Picks the nearest suitable target for a kart and tells whether to fire at it. Each call fills a
 * fresh Nearest with candidates, either live level objects of one model or rival karts, and reads
 * the winner from it. No state is kept here, so the caller has to pass the last place back in to
 * hold on to a target.
 */
#include "game/world/dev/arena_pilot.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"

#include <cstdlib>

using namespace ids;

namespace {
struct Nearest {
    LVec3 from, wanted;  // wanted: the last target; it counts as half as far away, so that the kart doesn't turn between two targets for ever
    LVec3 place{};
    i64 distance = INT64_MAX;  // squared; INT64_MAX: no target yet

    void add(const LVec3& at) {
        const i64 x = at.x - from.x, z = at.z - from.z;
        // Squared distances, so a quarter means half as far: a last target 100 away counts 2500
        // and beats one 60 away (3600), but not one 40 away (1600). A rival that has moved in x or
        // z loses this bonus.
        const i64 way = (x * x + z * z) / (at.x == wanted.x && at.z == wanted.z ? 4 : 1);
        if (way >= distance) return;
        distance = way;
        place = at;
    }
    bool found() const { return distance != INT64_MAX; }
};

LVec3 placeOf(const Driver& kart) { return {kart.position.x >> 8, kart.position.y >> 8, kart.position.z >> 8}; }

// Collected and broken objects don't count.
void addThings(Nearest& nearest, i32 model) {
    const LevelHeader* const level = Game().level;
    const InstanceDef* const things = level ? Level_Part(level, level->instances, level->instanceCount) : nullptr;
    for (u32 i = 0; things && i < level->instanceCount; ++i)
        if (const Instance* const thing = things[i].live; thing && thing->model && thing->model->id == model && thing->scale[0]) nearest.add(thing->matrix.t);
}

void addRivals(Nearest& nearest, const Driver& kart) {
    for (const Ptr<Driver> other : Game().drivers)
        if (other && other.get() != &kart && !(other->kartFlags & KartFlag::Finished)) nearest.add(placeOf(*other));
}

// During the roulette, a kart in battle mode still heads for crates.
bool hasWeapon(const Driver& kart) { return kart.weaponKind != Weapon::None && kart.weaponKind != Weapon::Roulette; }

bool isBefore(const Driver& kart, const LVec3& place) {
    constexpr i32 Aside = 200;
    const LVec3 at = placeOf(kart);
    // Only the direction counts, not distance or height.
    const i32 turn = Angle_Signed(Math_Atan2(place.x - at.x, place.z - at.z) - kart.headingYaw);
    return std::abs(turn) < Aside;
}
}  // namespace

ArenaAim ArenaPilot_Aim(const Driver& kart, const LVec3& before) {
    Nearest nearest{placeOf(kart), before};
    const bool hunts = (Game().gameMode & GameMode::Battle) && hasWeapon(kart);
    if (hunts)
        addRivals(nearest, kart);
    else
        addThings(nearest, Game().gameMode & GameMode::Battle ? Model::WeaponCrate : Model::Crystal);
    return {nearest.found(), hunts && nearest.found() && isBefore(kart, nearest.place), nearest.place};
}

ArenaAim ArenaPilot_AimAtLetter(const Driver& kart) {
    constexpr i64 Sight = 2000 * 2000;
    Nearest nearest{placeOf(kart), {}};
    for (i32 letter = 0; (Game().gameMode2 & GameMode2::TokenRace) && letter < 3; ++letter)
        if (!(kart.crystals >> letter & 1)) addThings(nearest, Model::LetterV + letter);
    // Without a candidate, `distance` is INT64_MAX and fails the comparison, so found() isn't
    // needed.
    return {nearest.distance < Sight && isBefore(kart, nearest.place), false, nearest.place};
}
