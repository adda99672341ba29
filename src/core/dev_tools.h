// What the developer tools of a frame ask of those above and of one another.
#pragma once

void DevDump_NextFrame();                     // closes the polygon dump, forgets the noted ranges
void DevDump_WriteKartCsv(const char* path);  // the last ten seconds of the player's kart

// Answered in game/world/dev/dev_race_hook.cpp
void DevRace_Hook();                            // once a frame
void DevRace_WriteWhereFile(const char* path);  // the lines that bring the player back to this spot

// Answered in states/quick_save.cpp
const char* Capture_Folder();  // of the last capture that was asked for

// Answered in game/draw/level_stats.cpp
void ArenaPeaks_Report();  // before a developer exit

// Answered in game/world/dev/dev_race_hook.cpp
[[noreturn]] void Dev_EndProgram();  // in order; its status is 1 when a pad script or a player at random has waited in vain
