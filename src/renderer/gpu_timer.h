// Measures how long the graphics card works on a frame. Results arrive some frames later, so that no frame has to wait.
#pragma once

void GpuTimer_Create(int contextVersion);
void GpuTimer_BeginQuery();  // call when a frame starts; measures only while the performance recorder runs
void GpuTimer_EndQuery();
void Perf_PollGpuQueries(int wait);  // passes finished measurements to the performance recorder; wait 1: waits for the unfinished ones, too
void GpuTimer_Release();
