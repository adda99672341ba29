// State that sending and receiving deaths share.
#pragma once
#include "ap/runtime/death_link.h"
#include "core/ids/kart.h"

#include <array>
#include <optional>
#include <string>

struct DeathState {
    i32 cooldown = 0;  // frames until another death may be sent
    i32 held = 0;      // deaths since the last one that was sent; the seed can let only every n-th death be sent
    bool isTagDeclared = false;
    bool hasForcedLoss = false;  // a received death has ended this race: its loss isn't sent
    bool isResetForced = false;  // the mask takes the player's kart because of a received death, not of a fall
    bool isHitForced = false;    // the current hit is caused by a received death or a trap

    std::array<std::optional<i32>, ids::HitKind::Torched + 1> touched;  // by HitKind: frame of the last hit with HitReason::Other, for example by an obstacle
};
extern DeathState g_death;

enum class RaceState { NotRacing, Paused, Racing };
RaceState Death_RaceState(const GameState& game);
void ApDeath_Send(const GameState& game, const std::string& cause);  // sends nothing during the cooldown, and only every n-th death if the seed says so
