// DeathLink: deaths that the players of a room share.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

// what a received death does. MaskResetWithHits: like MaskReset, but hits are sent as deaths, too
enum class DeathMode : i32 { Off, MaskReset, MaskResetWithHits, RaceLoss, WeaponHit };
namespace DeathCause {
inline constexpr u32 Fall = 1, Hit = 2, Loss = 4;
}
struct DeathRules {
    DeathMode mode = DeathMode::Off;
    u32 sends = 0;  // DeathCause bits: what is sent to the room as a death

    bool areOn() const { return mode != DeathMode::Off || sends; }
};
DeathRules ApDeath_Mode();

// `kind`: HitKind; `reason`: HitReason. False: the hit had no effect.
bool ApDeath_HitUnsent(Driver& kart, i32 kind, i32 reason);

enum class DeathLoss { Race, GemCup, Restart, Quit };
void ApDeath_OnLoss(const GameState& game, DeathLoss loss);  // call at the end of a race or cup, and when the player gives up; may send a death
