// Runs the runtime's jobs beside the game, one at a time, and writes files for data that is too long for a command line.
#pragma once
#include "solo/solo.h"
#include <nlohmann/json_fwd.hpp>
#include <vector>

inline constexpr u64 UsualJobMs = 60'000, GenerateMs = 120'000;

// false: another job is running, or the runtime is missing; Solo_GetJobState shows any later failure
bool SoloJob_Start(JobKind kind, std::vector<std::string> arguments, u64 limitMs);
void SoloJob_Fail(const std::string& kind, const std::string& message, const std::string& option = {});
void SoloJob_BeginPreparation(JobKind kind, const std::string& status);  // from now on the job counts as running, although its process starts later
void SoloJob_SetStatus(const std::string& status);
void SoloJob_EndPreparation();
void SoloJob_Step();  // call once a frame

enum class JobFile { Options, Players };  // Options: the chosen options, or the track sources for an export; Players: the players of the seed
bool SoloJob_WriteJsonFile(const std::string& text, const std::string& prefix, JobFile which, std::string& path);
// Writes `text` into a file, and adds `option` and the file's path to `arguments`. False: the file could not be written.
bool SoloJob_AddJsonFileArgument(const std::string& text, const std::string& prefix, const char* option, JobFile which, std::vector<std::string>& arguments);
void SoloJob_CleanupFiles();

void SoloAnswer_Read(JobKind kind, const nlohmann::json& answer);  // throws if the answer is invalid
