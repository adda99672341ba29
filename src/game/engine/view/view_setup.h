// Loads views and instances into the geometry unit, and finds colours of models and corners of the level's quads.
#pragma once
#include "game/engine/scratchpad.h"
#include "game/engine/view/camera_view.h"
#include "psx/gte/gte.h"

struct Instance;
struct InstanceView;

// The current view, for visibility checks while the geometry unit has other values.
struct ViewStore {
    Matrix matrix;
    i32 projectionDistance, halfWidth, halfHeight, nearDepth;  // halfWidth, halfHeight: with a margin of 8 points
};
inline ViewStore viewStore;

void Gte_SetMatrix(GteMatrix& registers, const Matrix& matrix);
void Gte_SetLightMatrix(const Matrix& matrix);

void Gte_LoadViewRotation(const CameraView& view);  // loads the view's rotation, screen centre and projection distance; the translation becomes 0
void Camera_LoadViewState(const CameraView& view);  // like `Gte_LoadViewRotation`, but with the translation; also fills viewStore and parts of the scratchpad

// Prepares the drawing of a kart's wheels: loads `Instance::matrix` as colour matrix, `InstanceView::rotation` as light matrix, and 4 x the way from the camera
// to the kart as translation. Returns 4 x the height of the kart's water line or reflecting floor above the camera.
i32 Gte_LoadInstanceLighting(const Instance& instance, const InstanceView& view, const SVec3& camera);

u32 Model_ColourWord(const u32* colours, u32 command);  // colour that a model command names
void Model_LoadColourPair(u32 corners[3], const u32* colours, u32 command);

// Sets `points` to the vertex numbers of one of the block's four quads (0-3), in the order that the level file gives for this quad. Returns the word of that
// order, and keeps the word in LevelScratch::quadOrient.
u32 Quad_CornerOrder(VertexBlock& block, int quad, u8 points[4]);
