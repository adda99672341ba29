// What movers and karts do to each other when they touch.
#pragma once
#include "game/world/hazards/movers.h"

namespace MoverEffectKind {  // a mover's reaction to a touch, from InstanceDef::kind
enum Type : i32 {
    None = 0,
    Spin = 1,  // turns once; the kart's sideways speed decides the direction
    Swing = 2,
    ReportedSwing = 3,  // like Swing, but `Mover_StepMotion` returns 1 at the end; the game doesn't use that value
    ShortRest = 4,      // no motion, but delays the next reaction by 1/20 s; LongRest: by 1/6 s
    Launch = 8,         // a MoverKind::Still with MoverFlag::Scripted flies off, half-way between the kart's heading and the way from kart to mover
    LaunchAhead = 9,    // like Launch, but in the direction of the kart's nose
    LaunchAlong = 10,   // like Launch, but in the direction of the kart's movement; the faster the kart, the faster the mover
    LaunchAlong2 = 11,
    Once = 12,  // no reaction, not even to later touches
    Nothing = 13,
    LongRest = 14,
    Push = 15,  // begun only by `Mover_StartPush`; doesn't change how the mover moves
};
}
void Mover_MoveKart(Driver& kart, i32 x, i32 z);  // in 256ths of a world unit

struct MoverEffect {
    i32 kind;  // MoverEffectKind
    i32 active, duration, steps;
    i32 value;    // period of the mover, from `Mover_StartPush`; the game doesn't read this field
    LVec3 start;  // position of the kart at the touch, x 256; the game doesn't read this field
    float force, side;
    float velocity[3];   // world units in 1/60 s
    float place[3];      // in world units
    float angle, speed;  // angle: how far the mover has turned; speed: turn in a second
    i32 spare[4];
};
static_assert(sizeof(MoverEffect) == 88);

struct MoverSibling {
    Ptr<MoverSibling> next;
    Ptr<Instance> instance;
};
// hold: frames for which a touched MoverKind::StepTurn still waits. Siblings: objects that move along with the mover.
struct MoverRecord {
    LVec3 place;
    i16 pose[2];  // yaw, and 1 if the mover is hidden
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
int Mover_StepMotion(MoverEffect& motion, float& angle);  // returns 1 when a MoverEffectKind::ReportedSwing has ended, else 0
// Moves a mover that flies off. False: the mover has fallen below the height -150.
bool Mover_Fall(MoverEffect& effect, i32 ticks);

// axes: a matrix with the box's axes as columns, 4096 = 1.0. penetration: the kart's distance from the box's centre along each axis; extent: half the box's
// size.
void Mover_PushKartOut(Driver& kart, const i32 axes[9], const i32 penetration[3], const i32 extent[3]);
// angleStep: how far the mover has turned in this frame.
void Mover_CarryKarts(const Instance& mover, i32 radius, i32 heightLimit, i32 angleStep);
