// Draws smoke, sparks and dust.
#pragma once

struct CameraView;
struct GameState;
struct Particle;

void Particles_DrawView(const CameraView& view, Particle* first);
void Particles_DrawAllViews(GameState& game);
void Particles_DrawHeat(GameState& game);
