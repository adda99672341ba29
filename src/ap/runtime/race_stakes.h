// Whether losing a race can send a death to the other players (DeathLink): only if the player could have won a check that is in logic, or if the program
// doesn't know the seed's logic.
#pragma once

struct GameState;

struct RaceStakes {
    bool areHigh;
    const char* reason;
};
// Whether losing the present race or cup can send a death. This is decided at its start, or else at the first call.
const RaceStakes& ApDeath_CurrentStakes(const GameState& game);
