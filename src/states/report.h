// A report is a folder with the files of a recorded run.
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
    bool isFinalized, isManual;  // isManual: the recording is started with F9
};
void Report_WriteMetadata(const ReportState& state, const ReplayHeader& header);

// The settings that a recorded run brings along. Playback doesn't write them to config.ini.
bool ReplaySettings_Write(const std::string& path);
bool ReplaySettings_Use(const std::string& path);
