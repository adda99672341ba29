// The folder of a recorded run, with everything that somebody else needs to play it.
#pragma once
#include "states/replay_file.h"
#include <string>

struct ReportPaths {
    std::string folder, replay, checkpoints, cardSeed, cards, settings, metadata, log;
};
const ReportPaths& Report_Paths();  // all paths are empty without a report
bool Report_IsActive();
void Report_Finalize();  // nothing more will be written to the report
bool Report_IsFinalized();

struct ReportState {
    const char* status;
    bool isFinalized, isManual;  // isManual: the key F9 starts the recording
};
void Report_WriteMetadata(const ReportState& state, const ReplayHeader& header);

// The player's settings influence races. So a report contains them, and playback uses them from there. They are never written to config.ini.
bool ReplaySettings_Write(const std::string& path);
bool ReplaySettings_Use(const std::string& path);
