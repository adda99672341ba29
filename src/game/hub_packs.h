// The roads between the hubs. All hubs lie in one world. While the player drives towards the next hub, that hub is loaded into the one of two hub memories that
// the present hub doesn't use. Where the two halves of the road meet, the next hub replaces the one behind the player.
#pragma once

struct GameState;

void Hub_StepCrossing();                           // once a frame; loads the next hub, and changes the hub in the middle of the road
void Hub_FinishPackSwitch();                       // waits for the loader, and changes to the hub in the other memory if there is one
bool Hub_CanSwapCharacter(const GameState& game);  // true: the player is in a hub that can now be loaded anew, with another racer
