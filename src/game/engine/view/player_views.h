// The players' views: their areas on the screen, their matrices, and the draw distance.
#pragma once
#include "game/engine/view/camera_view.h"
#include "psx/gte/gte.h"

struct GameState;

// gives the view its part of a screen that `playerCount` players share; also ends a fade
void View_SetupForPlayer(CameraView& view, i32 player, i32 playerCount);
void Views_ResetSinglePlayer();  // for the main menu: the views fill the screen, and the karts are hidden
void Gte_SetScreenFromView(const CameraView& view);

void Camera_UpdateViews(GameState& game);  // call once a frame
void Camera_BuildView(CameraView& view);

// Both functions return an object's rotation in the view, and may overwrite the geometry unit's rotation.
GteMatrix Camera_ComposeView(const CameraView& view, const GteMatrix& rotation);
GteMatrix Camera_ViewFromDirection(const LVec3& place, bool mirrored,
                                   const GteMatrix& rotation);  // for an object that always faces the camera; place: position in the view

struct LevelOptions {
    int increaseDrawDistance = 0;
};
extern LevelOptions g_levelOptions;  // may change during a race
