// Coloured paper that falls around the camera in the podium scene.
#pragma once
#include "core/types.h"

struct CameraView;
struct GameState;
struct PrimArena;
struct RingEffect;

void Effect_DrawRing(const CameraView& view, PrimArena& arena, const RingEffect& ring, u32 phase);
void Effect_DrawRingPass(GameState& game);  // moves the paper, and draws it in every view
