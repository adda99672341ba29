// Messages and the hits of a battle, shown in each view after the finish until the race's end countdown is over.
#pragma once

void EndOfRace_DrawMessages();
void EndOfRace_DrawBattleTallies();  // the hits in each player's view; once the players have hidden them with a button, the results open
