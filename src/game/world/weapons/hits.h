// The effects of hits on karts. Every hit calls Kart_ApplyHit; robot/robot_hits.h handles those on computer karts.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

// type: HitKind, reason: HitReason. Not 0 if the hit had an effect, or with HitKind::Test would have one.
int Kart_ApplyHit(Driver* victim, i32 type, Driver* attacker, i32 reason);
int Kart_HitPlayer(Driver* victim, i32 type, Driver* attacker, i32 reason);  // victim: a kart driven by a player

inline constexpr i32 HitPopupFrames = 5;  // frames of 1/30 s for which a number flies up

// For a computer kart: not 0 if a shield took the hit and broke, or if a boss is protected.
int Kart_AbsorbHit(Driver* victim, GameState& game);
