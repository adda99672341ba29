// The roads between the hubs. While the player drives towards the next hub, that hub is loaded into a second memory. In the middle of the road the next hub
// replaces the last one.
#pragma once

struct GameState;

void Hub_StepCrossing();                           // call once a frame
void Hub_FinishPackSwitch();                       // waits for the loader, and changes to the hub in the other memory
bool Hub_CanSwapCharacter(const GameState& game);  // true: the player is in a hub that can now be loaded anew, with another racer
