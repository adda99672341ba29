// Tells in the log which part of a frame took so long that the game stood still.
#pragma once

void FrameWatchdog_BeginFrame();
void FrameWatchdog_EndFrame();
