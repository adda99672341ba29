// A report: the folder with everything about a recorded run, such as inputs, checkpoints, memory cards, settings and log.
#pragma once
#include "states/replay_file.h"
#include <string>

struct ReportPaths {
    std::string folder, replay, checkpoints, cardSeed, cards, settings, metadata, log;
};
const ReportPaths& Report_Paths();  // all paths are empty without a report
bool Report_IsActive();
void Report_Finalize();  // call when the recording has ended; afterwards F9 can't start another one
bool Report_IsFinalized();

struct ReportState {
    const char* status;
    bool isFinalized, isManual;  // isFinalized: the recording has ended; isManual: the recording is started with the key F9
};
void Report_WriteMetadata(const ReportState& state, const ReplayHeader& header);

// A report contains the settings that may influence races. Playback uses these settings without writing them to config.ini.
bool ReplaySettings_Write(const std::string& path);
bool ReplaySettings_Use(const std::string& path);
