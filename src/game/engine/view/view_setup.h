// Loads views, instances and blocks into the geometry unit and the scratchpad before they are transformed.
#pragma once
#include "game/engine/scratchpad.h"
#include "game/engine/view/camera_view.h"
#include "psx/gte/gte.h"

struct Instance;
struct InstanceView;

// The view that is being drawn, for tests that need it while the unit holds something else.
struct ViewStore {
    Matrix matrix;
    i32 projectionDistance, halfWidth, halfHeight, nearDepth;  // of the screen with a margin of 8 points
};
inline ViewStore viewStore;

void Gte_SetMatrix(GteMatrix& registers, const Matrix& matrix);
void Gte_SetLightMatrix(const Matrix& matrix);

void Gte_LoadViewRotation(const CameraView& view);  // rotation and screen, no translation
void Camera_LoadViewState(const CameraView& view);  // all of it, and what the drawers keep of a view

// The instance's rotation as colour matrix, its matrix in the view as light matrix, its way from the camera x 4 as translation.
// Returns the height of its water line or reflecting floor, relative in the same way.
i32 Gte_LoadInstanceLighting(const Instance& instance, const InstanceView& view, const SVec3& camera);

u32 Model_ColourWord(const u32* colours, u32 command);  // the colour that a model command names
void Model_LoadColourPair(u32 corners[3], const u32* colours, u32 command);

// The four points of one of the block's quads in the order that its draw word asks for; returns the word of that order.
u32 Quad_CornerOrder(VertexBlock& block, int quad, u8 points[4]);
