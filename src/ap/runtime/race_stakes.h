// Whether the player has something to lose in a race. A lost race sends a death to the other players (DeathLink) only if the player could have won a check that
// is in logic; without the seed's logic every lost race sends one.
#pragma once

struct GameState;

struct RaceStakes {
    bool areHigh;
    const char* reason;
};
// whether losing the present race or cup sends a death, as judged at its start; if it wasn't judged then, as judged now
const RaceStakes& ApDeath_CurrentStakes(const GameState& game);
