// Messages and the hits of a battle, shown in each view after the finish until the race's end countdown is over.
#pragma once

void EndOfRace_DrawMessages();
void EndOfRace_DrawBattleTallies();  // also handles the buttons that hide a view's panels; once all are hidden, the countdown ends
