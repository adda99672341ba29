// What bosses attack with along a lap, and whether a track is long enough for it. The seed's records and the races share these tables.
#pragma once
#include "core/types.h"
#include <array>

enum class KitIntensity { Relaxed, Standard, Intense, Mayhem };

struct BossKitRow {                           // weapons and pauses are the seed's own choice
    u8 checkpoint, weapon, launch, keepLane;  // from this checkpoint on; launch: 2 backwards
    u16 cooldown, flags;                      // ticks; BossStep::flags
    bool operator==(const BossKitRow&) const = default;
};
struct BossKit {
    static constexpr int GarageRows = 5, ZyroxRows = 13;
    int count = 0;  // none: he attacks as he always did
    std::array<BossKitRow, ZyroxRows> rows{};
    bool operator==(const BossKit&) const = default;
};

inline constexpr std::array<i32, 18> TrackCheckpoints{103, 84, 90, 72, 110, 102, 78, 175, 160, 123, 135, 138, 167, 190, 83, 194, 121, 117};  // by level
inline constexpr i32 VortexCheckpoints = 255;
// Checkpoints where Zyrox changes weapons. A seed keeps the first eight and may choose the others.
inline constexpr std::array<u8, BossKit::ZyroxRows> ZyroxStarts{0, 16, 33, 47, 59, 64, 70, 86, 93, 101, 108, 115, 122};
inline constexpr std::size_t FixedZyroxStarts = 8;

// Where a garage's boss changes weapons on a track of so many checkpoints.
std::array<i32, BossKit::GarageRows> BossKit_Starts(int garage, i32 checkpoints);
bool ContentPlan_CanCarryBossAttack(int garage, i32 checkpoints);  // all of them at different places
