// Who shoots at whom, and who is in reach.
#pragma once
#include "game/engine/driver.h"

struct GameState;
struct WarpBall;

Driver* Missile_PickTarget(const Driver& shooter);  // the nearest kart in its view; null when nobody is there
Driver* Shot_PickTarget(const Driver& shooter);     // with the rules for battles and computer-driven karts that see nobody
// Whom a warp ball goes for: the next kart before it on the track that it has not hit, else the leader. Null when nobody is left.
Driver* Weapon_FindTarget(const WarpBall& ball, const Driver* shooter);
void Weapon_ForgetChaser(const Thread* chaser);      // nobody is chased by it any more
Thread* Weapon_NearestChaser(const Driver* driver);  // missile or warp ball that goes for the driver; null without one
void Weapon_WatchChasers(GameState& game);           // of every player, for his warning: Driver::incomingTracker and chasePulse
// The first of the eight karts within the radius that is on the track. The owner is left out while ignoreCount lasts.
Driver* Weapon_FindDriverNear(const Instance& centre, i32 ignoreCount, i32 radiusSquared, const Driver* owner);
