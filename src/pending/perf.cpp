// Nothing is recorded until the performance recorder stands.
#include "core/perf.h"

void Perf_SectionBegin(PerfSlot) {}
void FramePerf_EndSpan(PerfSlot) {}
int Perf_IsRecording() { return 0; }
void Perf_AddGpuSample(u32, double) {}
