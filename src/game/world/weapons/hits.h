// Hits on karts: what protects from them, and their effects on players' karts. For computer karts see robot/robot_hits.h.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

// type: HitKind; attacker: racer for whom the hit counts, or null; reason: HitReason. Returns 0 if the kart was protected or the hit doesn't count, else 1.
int Kart_ApplyHit(Driver* victim, i32 type, Driver* attacker, i32 reason);
int Kart_HitPlayer(Driver* victim, i32 type, Driver* attacker, i32 reason);

inline constexpr i32 HitPopupFrames = 5;  // how long the number of hits rises over the attacker's kart, in frames of 1/30 s

// For a computer kart: not 0 if a shield took the hit and broke, or if a boss is protected.
int Kart_AbsorbHit(Driver* victim, GameState& game);
