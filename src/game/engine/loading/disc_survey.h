// Finds out what this disc has where. The game's own disc leaves that open, so its first levels are asked before the game starts.
// Each thing that lies elsewhere or was not understood is a line of the log.
#pragma once

void DiscSurvey_Run();        // fills g_levelPlaces and g_kartNames
void DiscSurvey_ReportAll();  // and tries every level, without a game: of the disc that was chosen last
