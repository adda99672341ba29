// Finds out where the player's disc has its data: looks at the disc's levels, karts and letters before the game starts. The log has a line for everything that
// is elsewhere than usual or wasn't understood.
#pragma once

void DiscSurvey_Run();        // sets g_levelPlaces, g_kartNames, g_frameForm and g_glyphs, and finds the tracks' films; call after GameCd_LoadBigfileDirectory
void DiscSurvey_ReportAll();  // for --validate-disc; also checks every level, the icons and the sounds
