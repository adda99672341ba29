// What each view says when the race is over. Both run every frame until the end panel opens.
#pragma once

void EndOfRace_DrawMessages();
void EndOfRace_DrawBattleTallies();  // and the buttons that hide a view's panels; once all are hidden the wait is over
