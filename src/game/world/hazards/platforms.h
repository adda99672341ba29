// Platforms: movers with ground on top. Karts can drive onto them and are carried along.
#pragma once
#include "game/engine/formats/level_format.h"

struct Matrix;

bool Platform_Is(const InstanceCollider& collider);
// Moves the ground on top of a platform to where the platform is now. vertices: the first of the nine vertices of `deck`.
void Platform_LayDeck(LevelBlock& deck, LevelVertex* vertices, const InstanceCollider& platform, const Matrix& owner);
void Platform_CarryKarts(const LevelBlock& deck, const LVec3& way);  // way: movement of the platform in this frame
