// Functions that the developers' tools need from each other and from folders that build on core/.
#pragma once

void DevDump_NextFrame();                     // call at the end of each frame
void DevDump_WriteKartCsv(const char* path);  // writes the data of the first player's kart in the last 600 frames of races

// Answered in game/world/dev/dev_race_hook.cpp
void DevRace_Hook();                            // carries out many of the settings in core/dev_race.h; call once a frame
void DevRace_WriteWhereFile(const char* path);  // writes the level, the places of the first player and the camera, and settings for drawing

// Answered in states/quick_save.cpp
const char* Capture_Folder();  // folder of the last capture; "." before the first

// Answered in game/draw/level_stats.cpp
void ArenaPeaks_Report();  // logs how much memory drawing has needed at most

// Answered in game/world/dev/dev_race_hook.cpp
[[noreturn]] void Dev_EndProgram();  // ends the program; status 1 if a pad script still waits for a screen or the random player is stuck
