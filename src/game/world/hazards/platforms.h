// Platforms: movers with ground on top, which carry karts.
#pragma once
#include "game/engine/formats/level_format.h"

struct Matrix;

bool Platform_Is(const InstanceCollider& collider);
// vertices: the nine vertices of `deck`.
void Platform_LayDeck(LevelBlock& deck, LevelVertex* vertices, const InstanceCollider& platform, const Matrix& owner);
void Platform_CarryKarts(const LevelBlock& deck, const LVec3& way);  // way: movement of the platform in this frame
void Platform_PushKarts(const InstanceCollider& platform);           // out of the platform, if they aren't on top
