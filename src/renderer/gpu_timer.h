// Measures how long the graphics card works on a frame. Results arrive some frames later, so that nothing has to wait.
#pragma once

void GpuTimer_Create(int contextVersion);
void GpuTimer_BeginQuery();  // call when a frame starts
void GpuTimer_EndQuery();
void Perf_PollGpuQueries(int wait);  // passes finished times to the performance recorder; wait: 1 waits for the others, too
void GpuTimer_Release();
