// The splits of the batch that is being built.
#pragma once

int Gpu_HasPendingSplits();
void DrawPendingSplits(int midBatch);  // 1 only when the table overflows in the middle of a batch
void Gpu_ResetBatch();                 // forgets what was not drawn yet
