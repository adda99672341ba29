// What can be won in a race. Losing the race sends a death only if the player could have won a check that is in logic; without the seed's logic every
// loss sends one.
#pragma once

struct GameState;

struct RaceStakes {
    bool areHigh;
    const char* reason;
};
const RaceStakes& ApDeath_CurrentStakes(const GameState& game);  // as judged at the start of the race or its cup; if that is unknown, as judged now
