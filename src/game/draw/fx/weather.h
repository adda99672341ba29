// Stars, and the rain or snow that the level's `Rain` describes: around the camera, and under the clouds over karts. All points of an effect are
// the same in every frame, and move together.
#pragma once
#include "core/types.h"

struct CameraView;
struct GameState;
struct PrimArena;
struct Rain;
struct RainCloud;
struct StarField;

void Sky_DrawStars(CameraView* views, PrimArena& arena, const StarField& field, int viewCount);
void Sky_DrawStarsPass(GameState& game);

void Weather_DrawStreakClouds(CameraView* views, PrimArena& arena, RainCloud* first, int viewCount, bool frozen);
void Weather_DrawStreakCloudPass(GameState& game);  // for one or two views

void Weather_DrawRain(CameraView& view, PrimArena& arena, Rain& rain, bool frozen);
void Weather_DrawRainPass(GameState& game);  // for a single view
