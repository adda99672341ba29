// Whether losing a race can send a death to the other players (DeathLink).
#pragma once

struct GameState;

struct RaceStakes {
    bool areHigh;
    const char* reason;
};
// Decided at the start of the race or cup, or else at the first call.
const RaceStakes& ApDeath_CurrentStakes(const GameState& game);
