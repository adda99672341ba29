// The state of DeathLink that several files need. For example, the effects of a received death must not be sent as a new death.
#pragma once
#include "ap/runtime/death_link.h"
#include "core/ids/kart.h"

#include <array>
#include <optional>
#include <string>

struct DeathState {
    i32 cooldown = 0;  // frames until another death may be sent
    i32 held = 0;      // counted deaths since the last sent one: the seed can let only every n-th death be sent
    bool isTagDeclared = false;
    bool hasForcedLoss = false;  // a received death has ended this race: its loss isn't sent
    bool isResetForced = false;  // true: a received death has called the mask; false again once the mask has the kart, which isn't sent as a fall
    bool isHitForced = false;    // true: the present hit comes from a received death or a trap, so it isn't sent as a death

    std::array<std::optional<i32>, ids::HitKind::Torched + 1> touched;  // by HitKind: frame of the last hit with HitReason::Other, for example by an obstacle
};
extern DeathState g_death;

enum class RaceState { NotRacing, Paused, Racing };
RaceState Death_RaceState(const GameState& game);
void ApDeath_Send(const GameState& game, const std::string& cause);  // may hold the death back, for example during the cooldown
