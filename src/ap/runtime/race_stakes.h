// What a race is worth: its loss is a death for the others only while the player can still win a check in it.
#pragma once

struct GameState;

struct RaceStakes {
    bool areHigh;
    const char* reason;
};
const RaceStakes& ApDeath_CurrentStakes(const GameState& game);  // as they were when the race, or its cup, began
