// The lanes of a level, which computer karts follow, and the gaps that these karts keep to the kart that they chase.
#pragma once
#include "game/engine/math_types.h"
#include "game/engine/static_blocks.h"

namespace NavFlag {                       // bits of NavFrame::flags; bits 3-7 are the kind of ground
inline constexpr u32 LongBoost = 0x0001;  // 720 ticks
inline constexpr u32 SkidRear = 0x0002, SkidFront = 0x0004;
inline constexpr u32 TerrainMask = 0x00F8, TerrainShift = 3;
inline constexpr u32 ShortBoost = 0x0100;      // 120 ticks
inline constexpr u32 SafeGroundEnds = 0x0200;  // a kart that touches the ground here is rescued
inline constexpr u32 Jump = 0x0400;
inline constexpr u32 DriftMinus = 0x0800, DriftPlus = 0x1000;  // karts drift here, with the nose to the right (DriftMinus) or to the left (DriftPlus)
inline constexpr u32 Echo = 0x2000;
inline constexpr u32 NoRescue = 0x4000;  // karts that fell off the track usually aren't put back here
inline constexpr u32 WaterSplit = 0x8000;
}  // namespace NavFlag

namespace NavExtra {                       // bits of NavFrame::extra; bits 0-3: how dark the kart is, unless ScriptedJump or Reflecting is set
inline constexpr u32 ScriptedJump = 0x10;  // fast karts jump here; bits 0-3: index in NavPath::jumpForward and jumpVertical
inline constexpr u32 Reflecting = 0x20;    // the floor reflects the kart
inline constexpr u32 TestInstances = 0x40;
inline constexpr u32 LowGravity = 0x80;
}  // namespace NavExtra

struct NavBranch {
    u16 lane, frame;
};
inline constexpr u16 NavNoBranch = 0x0C00;  // from this value on, NavFrame::branch names no branch
constexpr NavBranch Nav_BranchOf(u16 word) { return {u16(word >> 10), u16(word & 1023)}; }

struct NavFrame {
    SVec3 position;
    u8 pitch, yaw, roll, slope;   // angles, 256 = a full turn; slope: of the way to the next frame, above 128 downhill
    i16 groundLength, airLength;  // length of the way to the next frame, on the ground and in the air
    u16 flags;
    u16 branch;      // lane and frame to which karts may change here, for `Nav_BranchOf`; from NavNoBranch on: none
    u8 zone, extra;  // zone: number of a checkpoint, 255: none; extra: NavExtra bits
};
static_assert(sizeof(NavFrame) == 20 && offsetof(NavFrame, branch) == 16);

inline constexpr u16 NavMagic = 0xECFD;
struct NavPath {
    u16 magic;  // NavMagic, else the lane is ignored
    i16 frameCount;
    u32 spare;
    ConsolePtr<NavFrame> end;
    i16 jumpForward[16], jumpVertical[16];  // speeds of a scripted jump, by the jump's number
};
static_assert(sizeof(NavPath) == 76 && offsetof(NavPath, jumpVertical) == 44);

struct ChaseTable {
    i16 gap[8];  // distance from the chased kart in world units, by `chaseRank`; the gap for the present lap is added
    // Speed differences between computer karts and the chased kart. `catchUp`: for karts that are too far behind; `slowDown`: for karts that are too far ahead;
    // `lastLapCatchUp`: added to `catchUp` in the last lap
    i16 catchUp, slowDown, lastLapCatchUp;
    i16 firstLapGap, lapGap, lastLapGap;
};
static_assert(sizeof(ChaseTable) == 28);
struct RaceChase {
    ChaseTable table[2];  // table[1]: for the foremost computer kart of a cup's grid while that kart catches up
};
inline RaceChase& Robot_RaceChase() { return StaticBlock_As<RaceChase, static_blocks::Chase>(); }
