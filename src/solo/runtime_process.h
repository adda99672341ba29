// The runtime as a process: it runs one command and answers in lines of text.
#pragma once
#include "platform/child_process.h"

struct SoloProcess {
    ChildProcess child;
    std::string unfinishedLine;
    u64 startedAt = 0;
    bool hasExited = false;
};

enum class RuntimeScript { Plain, Wrapped };  // wrapped: with this program's changes to it, data/solo_wrapper.py
bool LaunchSoloRuntime(SoloProcess& process, const std::vector<std::string>& arguments, const std::string& errorLog, RuntimeScript script);
void SoloProcess_AddOption(std::vector<std::string>& arguments, const char* name, const std::string& value);  // nothing for an empty value
std::vector<std::string> SoloProcess_ReadLines(SoloProcess& process);  // those that are complete; after its end also the last one
void SoloProcess_Reset(SoloProcess& process);                          // ends it
