// What happens to a mover that a kart has met: it is knocked loose, spins, swings, or pushes back.
#pragma once
#include "game/world/hazards/movers.h"

namespace MoverEffectKind {  // InstanceDef::kind of a mover names the one that a kart's touch begins
enum Type : i32 {
    None = 0,
    Spin = 1,  // once round, to the side from which the kart came
    Swing = 2,
    ReportedSwing = 3,  // Mover_StepMotion tells its end
    ShortRest = 4,      // these rests only keep another effect from beginning
    Launch = 8,         // flies off: between the kart's nose and its own place,
    LaunchAhead = 9,    // where the kart points,
    LaunchAlong = 10,   // where it goes, and as fast
    LaunchAlong2 = 11,
    Once = 12,  // stands still, and never has an effect again
    Nothing = 13,
    LongRest = 14,
    Push = 15,  // begun by Mover_StartPush alone
};
}
void Mover_MoveKart(Driver& kart, i32 x, i32 z);  // aside; x 256

struct MoverEffect {  // one for each index
    i32 kind;         // MoverEffectKind
    i32 active, duration, steps;
    i32 value;    // of the mover that began a push
    LVec3 start;  // of the kart
    float force, side;
    float velocity[3];   // units in 1/60 s
    float place[3];      // of a mover that falls
    float angle, speed;  // of a spin or swing
    i32 spare[4];
};
static_assert(sizeof(MoverEffect) == 88);

struct MoverSibling {
    Ptr<MoverSibling> next;
    Ptr<Instance> instance;
};
struct MoverRecord {  // of each index, for other readers and the saved state
    LVec3 place;
    i16 pose[2];  // yaw, hidden
    i32 clock, hold;
    Ptr<MoverSibling> first, last;
};
struct MoverColliders;
struct MoverTables {
    MoverEffect effects[MoverCount];
    MoverRecord records[MoverCount];
    i32 freeSiblings, hiddenPresent;
    Ptr<MoverSibling> nextSibling;
    Ptr<MoverColliders> colliders;
};
MoverTables* Mover_Tables();  // null in a level without movers

void Mover_StartEffect(const Mover& mover, const Instance& instance, i32 kind, Driver& driver);
bool Mover_StartPush(i32 index, i32 value, const Driver& kart, u32 flags);
int Mover_StepMotion(MoverEffect& motion, float& angle);  // 1 when a reported swing is over
// A body that was knocked loose. False when it has left the world.
bool Mover_Fall(MoverEffect& effect, i32 ticks);

// Moves a kart out of a box that it is in, over the nearest side: axes as a matrix of 4096 by rows, all distances in world units.
void Mover_PushKartOut(Driver& kart, const i32 axes[9], const i32 penetration[3], const i32 extent[3]);
// Karts that stand on a mover that turns go round with it.
void Mover_CarryKarts(const Instance& mover, i32 radius, i32 heightLimit, i32 angleStep);
