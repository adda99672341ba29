// Finds out where the player's disc has its data, since discs differ.
#pragma once

void DiscSurvey_Run();  // sets g_levelPlaces, g_kartNames, g_frameForm and g_glyphs, and finds the tracks' films; call after `GameCd_LoadBigfileDirectory`
void DiscSurvey_ReportAll();  // for --validate-disc
