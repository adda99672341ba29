// The solo runtime as a process that executes one command.
#pragma once
#include "platform/child_process.h"

struct SoloProcess {
    ChildProcess child;
    std::string unfinishedLine;
    u64 startedAt = 0;
    bool hasExited = false;
};

enum class RuntimeScript { Plain, Wrapped };  // Wrapped: with this program's changes from data/solo_wrapper.py
bool LaunchSoloRuntime(SoloProcess& process, const std::vector<std::string>& arguments, const std::string& errorLog, RuntimeScript script);
void SoloProcess_AddOption(std::vector<std::string>& arguments, const char* name, const std::string& value);  // does nothing if the value is empty
std::vector<std::string> SoloProcess_ReadLines(SoloProcess& process);  // returns complete lines; after the end of the process also an incomplete one
void SoloProcess_Reset(SoloProcess& process);                          // kills a running process
