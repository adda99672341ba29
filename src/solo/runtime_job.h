// Runs the solo runtime's jobs, one at a time.
#pragma once
#include "solo/solo.h"
#include <nlohmann/json_fwd.hpp>
#include <vector>

inline constexpr u64 UsualJobMs = 60'000, GenerateMs = 120'000;

// False: another job hasn't ended yet, or the runtime is missing. `Solo_GetJobState` shows later failures.
bool SoloJob_Start(JobKind kind, std::vector<std::string> arguments, u64 limitMs);
void SoloJob_Fail(const std::string& kind, const std::string& message, const std::string& option = {});
void SoloJob_BeginPreparation(JobKind kind, const std::string& status);  // the job counts as running, although its process starts later
void SoloJob_SetStatus(const std::string& status);
void SoloJob_EndPreparation();
void SoloJob_Step();  // call once a frame

enum class JobFile { Options, Players };  // Options: also for the track sources of an export
bool SoloJob_WriteJsonFile(const std::string& text, const std::string& prefix, JobFile which, std::string& path);
// Writes `text` into a file, and adds `option` and the file's path to `arguments`. False: the file could not be written.
bool SoloJob_AddJsonFileArgument(const std::string& text, const std::string& prefix, const char* option, JobFile which, std::vector<std::string>& arguments);
void SoloJob_CleanupFiles();

void SoloAnswer_Read(JobKind kind, const nlohmann::json& answer);  // can throw if the answer is invalid
