// Weapons that a boss uses along a lap if the seed changes them.
#pragma once
#include "core/types.h"
#include <array>

enum class KitIntensity { Relaxed, Standard, Intense, Mayhem };

struct BossKitRow {                           // how a boss attacks from `checkpoint` up to that of the next row
    u8 checkpoint, weapon, launch, keepLane;  // checkpoint: its number, but in Zyrox's races a place in 1/127 of the lap; launch: BossLaunch
    u16 cooldown, flags;                      // cooldown in 1/30 s; flags as in BossStep::flags
    bool operator==(const BossKitRow&) const = default;
};
struct BossKit {
    static constexpr int GarageRows = 5, ZyroxRows = 13;
    int count = 0;  // rows in use; 0: the boss attacks as without a seed
    std::array<BossKitRow, ZyroxRows> rows{};
    bool operator==(const BossKit&) const = default;
};

// Number of checkpoints, by level.
inline constexpr std::array<i32, 18> TrackCheckpoints{103, 84, 90, 72, 110, 102, 78, 175, 160, 123, 135, 138, 167, 190, 83, 194, 121, 117};
inline constexpr i32 VortexCheckpoints = 255;
// Places at which a kit for Zyrox's races changes weapons, in 1/127 of the lap. Every kit has the first eight; a seed may choose the others.
inline constexpr std::array<u8, BossKit::ZyroxRows> ZyroxStarts{0, 16, 33, 47, 59, 64, 70, 86, 93, 101, 108, 115, 122};
inline constexpr std::size_t FixedZyroxStarts = 8;

// Checkpoints at which a garage's `BossKit` changes weapons on a track with this many checkpoints. Each lies about as far round the lap as on the boss's home
// track.
std::array<i32, BossKit::GarageRows> BossKit_Starts(int garage, i32 checkpoints);
bool ContentPlan_CanCarryBossAttack(int garage, i32 checkpoints);  // true: each of the boss's five attacks starts at a checkpoint of its own
