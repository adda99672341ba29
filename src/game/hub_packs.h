// The roads between the hubs. All hubs lie in one world: while the player drives towards the next one it is loaded into the second memory,
// and where the road's halves meet it takes the place of the one behind him.
#pragma once

struct GameState;

void Hub_StepCrossing();                           // once a frame: from hub to hub on the road
void Hub_FinishPackSwitch();                       // waits for the next hub if need be
bool Hub_CanSwapCharacter(const GameState& game);  // nothing that the player's kart depends on is about to change
