// What a hit does to a kart. Whoever hurts one calls Kart_ApplyHit; for those of the computer it ends in robot/robot_hits.h.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

// type: HitKind, reason: HitReason. Not 0 when the hit took effect, or would have for HitKind::Test.
int Kart_ApplyHit(Driver* victim, i32 type, Driver* attacker, i32 reason);
int Kart_HitPlayer(Driver* victim, i32 type, Driver* attacker, i32 reason);  // of a kart that a player drives

inline constexpr i32 HitPopupFrames = 5;  // of 1/30 s: the number that flies up

// Of a computer-driven kart: not 0 when its shield took the hit, and broke, or when it is a boss that protects itself.
int Kart_AbsorbHit(Driver* victim, GameState& game);
