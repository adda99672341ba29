// Folders for best times, ghosts and recorded races. A run that is played uses copies, so the player's own files stay unchanged.
#pragma once
#include <string>

inline constexpr const char* PlayedFiles = "files.playback";  // folder of the working copies, beside the run that is played

std::string RunFolder(const std::string& name);  // name: "records", "custom-records" or "replays"; returns the folder that is used now
// call when the recording of a run begins; from then on new recordings of races go into the report
void RunFolders_Keep(const std::string& report);
bool RunFolders_Enter(const std::string& report);
void RunFolders_Leave();
