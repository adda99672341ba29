// The lanes of a level, which computer karts follow, and the gaps that these karts keep to the kart that they chase.
#pragma once
#include "game/engine/math_types.h"
#include "game/engine/static_blocks.h"

namespace NavFlag {                       // NavFrame::flags; bits 3-7 hold the terrain kind
inline constexpr u32 LongBoost = 0x0001;  // boost of 720 ticks
inline constexpr u32 SkidRear = 0x0002, SkidFront = 0x0004;
inline constexpr u32 TerrainMask = 0x00F8, TerrainShift = 3;
inline constexpr u32 ShortBoost = 0x0100;      // boost of 120 ticks
inline constexpr u32 SafeGroundEnds = 0x0200;  // a kart that touches the ground here is rescued
inline constexpr u32 Jump = 0x0400;
inline constexpr u32 DriftMinus = 0x0800, DriftPlus = 0x1000;  // karts drift here, with the nose turned to the right (DriftMinus) or to the left (DriftPlus)
inline constexpr u32 Echo = 0x2000;
inline constexpr u32 NoRescue = 0x4000;  // rescued karts aren't put back here
inline constexpr u32 WaterSplit = 0x8000;
}  // namespace NavFlag

namespace NavExtra {                       // NavFrame::extra; bits 0-3 say how dark the kart is, unless ScriptedJump or Reflecting is set
inline constexpr u32 ScriptedJump = 0x10;  // karts that are fast enough jump here; bits 0-3: index in NavPath::jumpForward and jumpVertical
inline constexpr u32 Reflecting = 0x20;    // the floor reflects the kart
inline constexpr u32 TestInstances = 0x40;
inline constexpr u32 LowGravity = 0x80;
}  // namespace NavExtra

struct NavBranch {
    u16 lane, frame;
};
inline constexpr u16 NavNoBranch = 0x0C00;  // NavFrame::branch from this value on: no branch
constexpr NavBranch Nav_BranchOf(u16 word) { return {u16(word >> 10), u16(word & 1023)}; }

struct NavFrame {
    SVec3 position;
    u8 pitch, yaw, roll, slope;   // angles, 256 = a full turn; slope: angle of the way to the next frame, above 128 downhill, 49-207 is steep
    i16 groundLength, airLength;  // lengths of the way to the next frame, on the ground and in the air
    u16 flags;                    // NavFlag bits, with the kind of ground (ids::Terrain) in bits 3-7
    u16 branch;                   // lane and frame to which karts may change here, for Nav_BranchOf; from NavNoBranch on: none
    u8 zone, extra;               // zone: number of the checkpoint here, 255 none; extra: NavExtra
};
static_assert(sizeof(NavFrame) == 20 && offsetof(NavFrame, branch) == 16);

inline constexpr u16 NavMagic = 0xECFD;
struct NavPath {
    u16 magic;  // NavMagic, else the lane is ignored
    i16 frameCount;
    u32 spare;
    ConsolePtr<NavFrame> end;
    i16 jumpForward[16], jumpVertical[16];  // by number of a scripted jump: speed along the lane, and upwards
};
static_assert(sizeof(NavPath) == 76 && offsetof(NavPath, jumpVertical) == 44);

struct ChaseTable {
    i16 gap[8];  // gap to the kart that is chased, in world units along the track; by place among the chasing karts
    // Speed of a computer kart, relative to the chased kart's. catchUp: at most, while the kart is behind the place that its gap gives it; slowDown: while it
    // is ahead of that place, 0 or less; lastLapCatchUp: added to catchUp in the last lap
    i16 catchUp, slowDown, lastLapCatchUp;
    i16 firstLapGap, lapGap, lastLapGap;
};
static_assert(sizeof(ChaseTable) == 28);
struct RaceChase {
    ChaseTable table[2];  // the second is for the foremost computer kart of a cup's grid while that kart catches up
};
inline RaceChase& Robot_RaceChase() { return StaticBlock_As<RaceChase, static_blocks::Chase>(); }
