// DeathLink: this player's misfortunes strike the other players of the room, and theirs strike this player. The seed and the player's own settings decide what
// counts as a death and what a death does.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

enum class DeathMode : i32 { Off, MaskReset, MaskResetWithHits, RaceLoss, WeaponHit };  // what a received death does
namespace DeathCause {                                                                  // causes of deaths that are sent
inline constexpr u32 Fall = 1, Hit = 2, Loss = 4;
}
struct DeathRules {
    DeathMode mode = DeathMode::Off;
    u32 sends = 0;  // DeathCause bits

    bool areOn() const { return mode != DeathMode::Off || sends; }
};
DeathRules ApDeath_Mode();

// Applies a hit that is not sent back to the room. True when it struck.
bool ApDeath_HitUnsent(Driver& kart, i32 kind, i32 reason);  // kind: HitKind; reason: HitReason

enum class DeathLoss { Race, GemCup, Restart, Quit };
void ApDeath_OnLoss(const GameState& game, DeathLoss loss);  // call when a race is lost or given up; a death is sent only if something could be won
