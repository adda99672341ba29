// The foam that karts push aside in shallow water and mud.
#pragma once

struct CameraView;
struct Thread;

void Wakes_Draw(Thread* first, const CameraView& view);  // first: of a list of karts
