// The targets of weapons, and the missiles and warp balls that chase a kart.
#pragma once
#include "game/engine/driver.h"

struct GameState;
struct WarpBall;

Driver* Missile_PickTarget(const Driver& shooter);  // nearest kart in view at which the shooter may aim, so for example no team mate; null if there is none
Driver* Shot_PickTarget(const Driver& shooter);     // target of a missile or bomb, a kart in view if possible; may be null
// The best placed rival at which the ball may aim, but a ball that flies directly at a kart prefers the next kart ahead that isn't in WarpBall::hitSet. Null:
// there is no such rival.
Driver* Weapon_FindTarget(const WarpBall& ball, const Driver* shooter);
void Weapon_ForgetChaser(const Thread* chaser);      // call when a weapon ends or aims at another kart
Thread* Weapon_NearestChaser(const Driver* driver);  // nearest missile or warp ball that chases the driver; may be null
// updates Driver::incomingTracker and chasePulse of the players, for the marker that warns of missiles and warp balls
void Weapon_WatchChasers(GameState& game);
// A kart within the radius, not always the nearest; may be null. Ignores karts that the mask carries, and `owner` while ignoreCount is above 0.
Driver* Weapon_FindDriverNear(const Instance& centre, i32 ignoreCount, i32 radiusSquared, const Driver* owner);
