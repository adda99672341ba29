// The folder of a recorded run: all that somebody else needs to see it again.
#pragma once
#include "states/replay_file.h"
#include <string>

struct ReportPaths {
    std::string folder, replay, checkpoints, cardSeed, cards, settings, metadata, log;
};
const ReportPaths& Report_Paths();  // all empty without a report
bool Report_IsActive();
void Report_Finalize();  // nothing is recorded into it any more
bool Report_IsFinalized();

struct ReportState {
    const char* status;
    bool isFinalized, isManual;  // isManual: begun with the key
};
void Report_WriteMetadata(const ReportState& state, const ReplayHeader& header);

// What the player has chosen decides races, too. So a report keeps it, and what plays it again takes it from there. None of it reaches config.ini.
bool ReplaySettings_Write(const std::string& path);
bool ReplaySettings_Use(const std::string& path);
