// Stars, rain and snow.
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
void Weather_DrawStreakCloudPass(GameState& game);  // the rain under clouds over karts; not drawn for more than two players

void Weather_DrawRain(CameraView& view, PrimArena& arena, Rain& rain, bool frozen);
void Weather_DrawRainPass(GameState& game);  // rain or snow around the camera; only drawn for a single player
