// The background behind the level: sky and horizon.
#pragma once
#include "game/engine/view/camera_view.h"

struct GameState;
struct Horizon;
struct PrimArena;
struct Skybox;

void Sky_DrawBackdrop(GameState& game);
void Sky_DrawHorizonBands(const CameraView& view, const Horizon& horizon, PrimArena& arena);
void Sky_DrawBox(const Skybox& sky, const CameraView& view, PrimArena& arena);
