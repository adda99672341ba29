// No packet is decoded yet, so no split ever waits.
#include "psx/gpu/draw_splits.h"

int Gpu_HasPendingSplits() { return 0; }
void DrawPendingSplits(int) {}
void Gpu_ResetBatch() {}
