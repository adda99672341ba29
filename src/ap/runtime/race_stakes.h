// What can be won in a race: losing it sends a death only if the player could still have won a check.
#pragma once

struct GameState;

struct RaceStakes {
    bool areHigh;
    const char* reason;
};
const RaceStakes& ApDeath_CurrentStakes(const GameState& game);  // as they were at the start of the race or its cup; if unknown, as they are now
