// Tyre marks on the ground.
#pragma once

struct CameraView;
struct Thread;

// draws the marks of all karts from `first` on; those of an invisible kart only in its own driver's view
void Skids_Draw(Thread* first, const CameraView& view);
