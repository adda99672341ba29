// Measures how long the graphics card works on a frame.
#pragma once

void GpuTimer_Create(int contextVersion);
void GpuTimer_BeginQuery();  // call when a frame starts
void GpuTimer_EndQuery();
void Perf_PollGpuQueries(int wait);  // passes finished measurements on; wait 1: waits for the unfinished ones, too
void GpuTimer_Release();
