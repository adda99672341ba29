// Times the phases of a frame. Sections nest, and may open again within a frame.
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

void Perf_SectionBegin(PerfSlot slot);
void FramePerf_EndSpan(PerfSlot slot);
int Perf_IsRecording();
void Perf_AddGpuSample(u32 rendererFrame, double milliseconds);

class PerfSection {  // one phase, as long as the object lives
public:
    explicit PerfSection(PerfSlot slot) : m_slot(slot) { Perf_SectionBegin(slot); }
    ~PerfSection() { FramePerf_EndSpan(m_slot); }
    PerfSection(const PerfSection&) = delete;
    PerfSection& operator=(const PerfSection&) = delete;

private:
    PerfSlot m_slot;
};
