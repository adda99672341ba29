// Messages and battle hits, shown in the players' views after the finish.
#pragma once

void EndOfRace_DrawMessages();
void EndOfRace_DrawBattleTallies();  // opens the results once the players have hidden their hits
