// Chooses the targets of weapons, and finds karts in reach.
#pragma once
#include "game/engine/driver.h"

struct GameState;
struct WarpBall;

Driver* Missile_PickTarget(const Driver& shooter);  // nearest kart that the shooter sees; null if there is none
Driver* Shot_PickTarget(const Driver& shooter);     // the nearest kart in view, else the nearest in a battle, or the one ahead of a computer kart; may be null
// Target of a warp ball, never the shooter: for a ball that flies directly at a kart, the next kart ahead that the ball hasn't passed; otherwise, or if there
// is none, the best placed kart that still races. Null if no kart is left.
Driver* Weapon_FindTarget(const WarpBall& ball, const Driver* shooter);
void Weapon_ForgetChaser(const Thread* chaser);      // call when the chaser ends
Thread* Weapon_NearestChaser(const Driver* driver);  // missile or warp ball that chases the driver; null for none
void Weapon_WatchChasers(GameState& game);           // sets Driver::incomingTracker and chasePulse of every player, for the warning
// The first of the eight karts within the radius that the mask doesn't carry; null if there is none. `owner` is left out while ignoreCount isn't 0.
Driver* Weapon_FindDriverNear(const Instance& centre, i32 ignoreCount, i32 radiusSquared, const Driver* owner);
