// The background behind the level: the sky around the camera, the horizon's colour bands, and plain areas above and below the horizon.
#pragma once
#include "game/engine/view/camera_view.h"

struct GameState;
struct Horizon;
struct PrimArena;
struct Skybox;

void Sky_DrawBackdrop(GameState& game);
void Sky_DrawHorizonBands(const CameraView& view, const Horizon& horizon, PrimArena& arena);
void Sky_DrawBox(const Skybox& sky, const CameraView& view, PrimArena& arena);
