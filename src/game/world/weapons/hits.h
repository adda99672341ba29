// Hits on karts, and what protects from them.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

// type: HitKind; attacker: may be null; reason: HitReason. Returns 0 if the hit doesn't count.
int Kart_ApplyHit(Driver* victim, i32 type, Driver* attacker, i32 reason);
int Kart_HitPlayer(Driver* victim, i32 type, Driver* attacker, i32 reason);

inline constexpr i32 HitPopupFrames = 5;  // how long the number of hits rises over the attacker's kart, in frames of 1/30 s

// For a computer kart: not 0 if a defence took the hit.
int Kart_AbsorbHit(Driver* victim, GameState& game);
