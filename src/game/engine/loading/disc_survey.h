// Finds out where this disc has its data. The program doesn't know the game's own disc, so it looks at all tracks, hubs and karts before the game starts.
// The log has a line for everything that lies elsewhere or wasn't understood.
#pragma once

void DiscSurvey_Run();        // sets g_levelPlaces, g_kartNames, g_frameForm and g_glyphs, and finds the tracks' films
void DiscSurvey_ReportAll();  // also tries every level of the disc that was chosen last, without running the game
