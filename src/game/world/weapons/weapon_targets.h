// Chooses the targets of weapons, finds karts in reach, and notes which weapons chase karts.
#pragma once
#include "game/engine/driver.h"

struct GameState;
struct WarpBall;

Driver* Missile_PickTarget(const Driver& shooter);  // nearest kart in view at which the shooter may aim, so for example no team mate; null if there is none
Driver* Shot_PickTarget(const Driver& shooter);     // target of a missile or bomb, a kart in view if possible; may be null
// Target of a warp ball: the best placed kart. A ball that flies directly at a kart prefers the next kart ahead that isn't in WarpBall::hitSet.
// Leaves out the shooter, karts that have finished and karts that the mask carries. Null if no kart is left.
Driver* Weapon_FindTarget(const WarpBall& ball, const Driver* shooter);
void Weapon_ForgetChaser(const Thread* chaser);      // call when a weapon ends or changes its target: clears Driver::incomingTracker where it names this weapon
Thread* Weapon_NearestChaser(const Driver* driver);  // missile or warp ball that chases the driver; null if there is none
// updates Driver::incomingTracker and chasePulse of the players, for the marker that warns of missiles and warp balls
void Weapon_WatchChasers(GameState& game);
// Any kart within the radius, not always the nearest; null if there is none. Leaves out karts that the mask carries, and `owner` while ignoreCount is above 0.
Driver* Weapon_FindDriverNear(const Instance& centre, i32 ignoreCount, i32 radiusSquared, const Driver* owner);
