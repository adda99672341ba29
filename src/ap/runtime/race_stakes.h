// Whether losing a race can send a death to the other players (DeathLink): only if the player could have won a check that is in logic, or if the program
// doesn't know the seed's logic.
#pragma once

struct GameState;

struct RaceStakes {
    bool areHigh;
    const char* reason;
};
// whether losing the present race or cup can send a death, as judged at its start; if it wasn't judged then, as judged now
const RaceStakes& ApDeath_CurrentStakes(const GameState& game);
