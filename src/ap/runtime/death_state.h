// The state of DeathLink that several files need.
#pragma once
#include "ap/runtime/death_link.h"
#include "core/ids/kart.h"

#include <array>
#include <optional>
#include <string>

struct DeathState {
    i32 cooldown = 0;  // frames until another death may be sent
    i32 held = 0;      // deaths that the seed has held back since the last sent one
    bool isTagDeclared = false;
    bool hasForcedLoss = false;  // a received death has ended this race: its loss isn't sent
    bool isResetForced = false;  // true: the mask comes because of a received death, so the fall isn't sent
    bool isHitForced = false;    // true: the present hit comes from a received death or a trap, so it isn't sent as a death

    std::array<std::optional<i32>, ids::HitKind::Torched + 1> touched;  // by HitKind: frame of the last hit with HitReason::Other
};
extern DeathState g_death;

enum class RaceState { NotRacing, Paused, Racing };
RaceState Death_RaceState(const GameState& game);
void ApDeath_Send(const GameState& game, const std::string& cause);  // may hold the death back, for example during the cooldown
