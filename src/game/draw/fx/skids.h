// Tyre marks on the ground.
#pragma once

struct CameraView;
struct Thread;

void Skids_Draw(Thread* first, const CameraView& view);  // for all karts of a bucket
