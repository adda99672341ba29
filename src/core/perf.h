// Measures how long the phases of a frame take.
#pragma once
#include "core/types.h"

enum class PerfSlot : int {
    GameLogic,
    RenderFrame,
    MainframeSetup,
    MainframeEffects,
    MainframeHud,
    MainframeQueueInstances,
    MainframeExecuteInstances,
    MainframeLevelGeometry,
    MainframePostLevel,
    MainframeRefreshCard,
    MainframeClearScreen,
    MainframeUi,
    MainframeRenderVsync,
    PlatformEndFrame,
    PlatformEndScene,
    RenderSubmit,
    PlatformBeginScene,
    DrawOtag,
    DrawOtagParse,
    DrawAllSplits,
    RendererBeginScene,
    RendererUpdateVram,
    RendererVertexUpload,
    RendererDrawTriangles,
    FramebufferStore,
    FramebufferReadback,
    SwapWindow,
    VsyncWait,
    AudioVblank,
    Count
};
static_assert(static_cast<int>(PerfSlot::Count) == 29);

struct PerfFrameState {  // state of the game at the start of a frame, for the recording
    i32 frameCounter, timer, levelId, gameMode1, loadingStage, isDemo, playerCount, elapsedMs, vsyncTillFlip, vsyncBetweenDrawSync, frameTimerVsync;
};

struct AudioStats {
    int underrunFrames, overflowFrames, queuedFrames, largestRequest;
};

// Answered in psx/spu/audio.cpp
AudioStats Audio_Stats();

// Starts a recording if the command line has --perf or --perf-dir. Not 0: the recording couldn't start.
int Perf_ParseOptions(int argc, const char* const* argv);
void Perf_BeginFrame(const PerfFrameState& state);  // also ends the previous frame
void Perf_WriteFrameRow();                          // ends the frame and writes its times into the recording
void Perf_Finish();                                 // call only while a recording runs
void Perf_FinishIfRecording();
extern void (*g_perfWatcher)(PerfSlot slot, bool begins);  // called when a section begins and ends, even without a recording; may be null

void Perf_SectionBegin(PerfSlot slot);
void FramePerf_EndSpan(PerfSlot slot);
int Perf_IsRecording();
void Perf_AddGpuSample(u32 rendererFrame, double milliseconds);

class PerfSection {  // measures one phase, as long as the object lives
public:
    explicit PerfSection(PerfSlot slot) : m_slot(slot) { Perf_SectionBegin(slot); }
    ~PerfSection() { FramePerf_EndSpan(m_slot); }
    PerfSection(const PerfSection&) = delete;
    PerfSection& operator=(const PerfSection&) = delete;

private:
    PerfSlot m_slot;
};
