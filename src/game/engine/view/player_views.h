// The player views: where they lie on the screen, and their matrices.
#pragma once
#include "game/engine/view/camera_view.h"
#include "psx/gte/gte.h"

struct GameState;

void View_SetupForPlayer(CameraView& view, i32 player, i32 playerCount);  // its place on the screen
void Views_ResetSinglePlayer();                                           // one full picture without karts
void Gte_SetScreenFromView(const CameraView& view);

void Camera_UpdateViews(GameState& game);  // once a frame: the matrices of every view
void Camera_BuildView(CameraView& view);

// An object's rotation as this view draws it.
GteMatrix Camera_ComposeView(const CameraView& view, const GteMatrix& rotation);
GteMatrix Camera_ViewFromDirection(const LVec3& place, bool mirrored, const GteMatrix& rotation);  // turned to the camera; place in the view

struct LevelOptions {
    int increaseDrawDistance = 0;
};
extern LevelOptions g_levelOptions;  // of the player; may change at any time
