// How long the graphics card works on a frame. Results come some frames later, so that nothing ever waits.
#pragma once

void GpuTimer_Create(int contextVersion);
void GpuTimer_BeginQuery();          // for the frame that starts
void GpuTimer_EndQuery();            //
void Perf_PollGpuQueries(int wait);  // hands finished times to the performance recorder
void GpuTimer_Release();
