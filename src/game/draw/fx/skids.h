// Tyre marks on the ground.
#pragma once

struct CameraView;
struct Thread;

void Skids_Draw(Thread* first, const CameraView& view);  // for all karts in the list that begins with `first`
