/*
 * Scales the places where a garage's boss changes weapons from the boss's home track to a track of
 * another length, and tells whether they stay apart there.
 */
#include "ap/contract/boss_kits.h"

#include "core/ids/character.h"

#include <algorithm>
#include <functional>

using namespace ids;

namespace {

constexpr i32 Starts[4][BossKit::GarageRows] = {{0, 16, 33, 47, 70},
                                                {0, 15, 34, 83, 93},
                                                {0, 16, 42, 57, 70},
                                                {0, 16, 33, 47, 70}};  // by garage: checkpoints of the boss's home track at which a `BossKit` changes weapons

}  // namespace

std::array<i32, BossKit::GarageRows> BossKit_Starts(int garage, i32 checkpoints) {
    const i32 last = TrackCheckpoints[static_cast<std::size_t>(LevelOfBoss[static_cast<std::size_t>(garage)])] - 1;
    std::array<i32, BossKit::GarageRows> starts;
    // With 103 checkpoints at home and 52 here, start 16 becomes 51 * 16 / 102 = 8. Starts at or
    // past the home track's last checkpoint go to the last one here.
    std::ranges::transform(Starts[garage], starts.begin(), [&](i32 start) { return start >= last ? checkpoints - 1 : (checkpoints - 1) * start / last; });
    return starts;
}

bool ContentPlan_CanCarryBossAttack(int garage, i32 checkpoints) {
    if (garage < 0 || garage > 3 || checkpoints < 1) return false;
    // Rounding down can merge two starts on a short track; equal neighbours mean false.
    const auto starts = BossKit_Starts(garage, checkpoints);
    return std::ranges::adjacent_find(starts, std::greater_equal()) == starts.end() && starts.back() < checkpoints;
}
