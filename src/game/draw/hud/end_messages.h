// Messages in each view after a race. Both functions run in every frame until the results open.
#pragma once

void EndOfRace_DrawMessages();
void EndOfRace_DrawBattleTallies();  // also handles the buttons that hide a view's panels; once all are hidden the results open
