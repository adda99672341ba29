// Logs how long the parts of a very slow frame took.
#pragma once
#include "core/types.h"

struct GameState;

void FrameWatchdog_Announce();  // logs which graphics driver and settings are in use
void FrameWatchdog_BeginFrame();
void FrameWatchdog_EndFrame();
void FrameWatchdog_NoteItems(i32 count, i64 lastItem, i32 checks);

void ApPerf_BeginApFrame(const GameState& game);
void ApPerf_EndApFrame();
enum class ApStage { Poll, Verify, Item, Dump, LogIo, Count };
class ApPerfStage {  // while an object of this class exists, the time counts for its stage
public:
    explicit ApPerfStage(ApStage stage);
    ~ApPerfStage();
    ApPerfStage(const ApPerfStage&) = delete;
    ApPerfStage& operator=(const ApPerfStage&) = delete;

private:
    ApStage m_stage;
};
