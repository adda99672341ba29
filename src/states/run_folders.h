// Folders for best times, ghosts and recorded races. A report keeps these folders as they were when the recording began. Playback works on copies of them, so
// it finds the same data as the recorded run, and the player's own files stay unchanged. While a run is recorded, ghosts are on separate memory cards, so their
// recorded races have a separate folder, too.
#pragma once
#include <string>

inline constexpr const char* PlayedFiles = "files.playback";  // folder of the working copies, beside the run that is played

std::string RunFolder(const std::string& name);  // name: "records", "custom-records" or "replays"; returns the folder that is used now
// copies the folders to the report, which also gets new recordings of races from then on; call when the recording of a run begins
void RunFolders_Keep(const std::string& report);
bool RunFolders_Enter(const std::string& report);
void RunFolders_Leave();
