// What bosses attack with along a lap, and whether a track is long enough for it. The seed's records and the races share these tables.
#pragma once
#include "core/types.h"
#include <array>
#include <span>

struct BossKitCode {  // a step of the game's own boss scripts
    u8 weapon;        // Weapon; the families of weapons are told apart by it
    u8 launch;        // 2 backwards
    u8 keepLane;
    u16 flags;     // BossStep::flags
    u16 cooldown;  // ticks, at the usual intensity
};
std::span<const BossKitCode> BossKit_Codes();  // 17

enum class KitIntensity { Relaxed, Standard, Intense, Mayhem };
i32 BossKit_Cooldown(const BossKitCode& code, KitIntensity intensity);

struct BossKitRow {
    u8 checkpoint, weapon, launch, keepLane;  // from this checkpoint on
    u16 cooldown, flags;
    bool operator==(const BossKitRow&) const = default;
};
struct BossKit {
    static constexpr int GarageRows = 5, ZyroxRows = 13;
    int count = 0;  // none: he attacks as he always did
    std::array<BossKitRow, ZyroxRows> rows{};
    bool operator==(const BossKit&) const = default;
};
// A boss of the four garages, as he attacks without a seed; without its checkpoints.
std::array<BossKitRow, BossKit::GarageRows> BossKit_Signature(int garage, KitIntensity intensity);

inline constexpr std::array<i32, 18> TrackCheckpoints{103, 84, 90, 72, 110, 102, 78, 175, 160, 123, 135, 138, 167, 190, 83, 194, 121, 117};  // by level
inline constexpr i32 VortexCheckpoints = 255;
inline constexpr std::array<u8, BossKit::ZyroxRows> ZyroxStarts{0, 16, 33, 47, 59, 64, 70, 86, 93, 101, 108, 115, 122};  // checkpoints where he changes weapons

// Where a garage's boss changes weapons on a track of so many checkpoints.
std::array<i32, BossKit::GarageRows> BossKit_Starts(int garage, i32 checkpoints);
bool ContentPlan_CanCarryBossAttack(int garage, i32 checkpoints);  // all of them at different places
