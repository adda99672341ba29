// Everything that hurts a kart goes through here.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

// type: HitKind, reason: HitReason. Not 0 when the hit took effect, or would have for HitKind::Test.
int Kart_ApplyHit(Driver* victim, i32 type, Driver* attacker, i32 reason);
int Kart_ApplyWeaponHitAp(Driver* victim, i32 type, Driver* attacker, i32 reason);  // of a kart that a player drives

inline constexpr i32 HitPopupFrames = 5;  // of 1/30 s: the number that flies up

int Kart_IsHitAbsorbed(Driver* victim, GameState& game);  // of a computer-driven kart: a shield, or a boss that protects itself
