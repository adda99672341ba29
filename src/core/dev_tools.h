// Functions that the developers' tools need from each other and from folders above.
#pragma once

void DevDump_NextFrame();                     // closes the polygon dump, forgets the noted ranges
void DevDump_WriteKartCsv(const char* path);  // the player's kart in the last 600 frames

// Answered in game/world/dev/dev_race_hook.cpp
void DevRace_Hook();                            // call once a frame
void DevRace_WriteWhereFile(const char* path);  // writes the lines that bring the player back to this spot

// Answered in states/quick_save.cpp
const char* Capture_Folder();  // folder of the last capture

// Answered in game/draw/level_stats.cpp
void ArenaPeaks_Report();  // call before a developer's run ends

// Answered in game/world/dev/dev_race_hook.cpp
[[noreturn]] void Dev_EndProgram();  // ends the program normally; status 1 if a pad script or the random player has waited in vain
