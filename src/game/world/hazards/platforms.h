// Platforms: movers with ground on top, which karts drive onto and which take along who stands there.
#pragma once
#include "game/engine/formats/level_format.h"

struct Matrix;

bool Platform_Is(const InstanceCollider& collider);
// `deck` is the square on top of it, with nine vertices of its own that follow one another.
void Platform_LayDeck(LevelBlock& deck, LevelVertex* vertices, const InstanceCollider& platform, const Matrix& owner);
void Platform_CarryKarts(const LevelBlock& deck, const LVec3& way);  // that it has gone in this frame
