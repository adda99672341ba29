// What sending and receiving deaths know of each other.
#pragma once
#include "ap/runtime/death_link.h"
#include "core/ids/kart.h"

#include <array>
#include <optional>
#include <string>

struct DeathState {
    i32 cooldown = 0;  // frames until the next death is sent
    i32 held = 0;      // deaths since the last one that was sent
    bool isTagDeclared = false;
    bool hasForcedLoss = false;  // a received death has ended this race: nothing of it is sent
    bool isResetForced = false;  // the next fall comes from a received death
    bool isHitForced = false;    // as does the hit that is being carried out

    std::array<std::optional<i32>, ids::HitKind::Torched + 1> touched;  // the frame of the last hit by something of the track
};
extern DeathState g_death;

enum class RaceState { NotRacing, Paused, Racing };
RaceState Death_RaceState(const GameState& game);
void ApDeath_Send(const GameState& game, const std::string& cause);  // unless it comes too soon, or the seed forgives it
