// DeathLink: what goes wrong here strikes the others of the room, and their misfortunes strike this player. What counts as a death, and what a death does,
// is told by the seed and by the player's own settings.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

enum class DeathMode : i32 { Off, MaskReset, MaskResetWithHits, RaceLoss, WeaponHit };  // what a received death does
namespace DeathCause {                                                                  // that is sent
inline constexpr u32 Fall = 1, Hit = 2, Loss = 4;
}
struct DeathRules {
    DeathMode mode = DeathMode::Off;
    u32 sends = 0;  // DeathCause

    bool areOn() const { return mode != DeathMode::Off || sends; }
};
DeathRules ApDeath_Mode();

// A hit that comes from the room and does not go back to it. True when it struck.
bool ApDeath_HitUnsent(Driver& kart, i32 kind, i32 reason);  // HitKind, HitReason

enum class DeathLoss { Race, GemCup, Restart, Quit };
void ApDeath_OnLoss(const GameState& game, DeathLoss loss);  // the race is lost or given up; sent when there was something to win
