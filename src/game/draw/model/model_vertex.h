// Reads, projects and tests the vertices of models.
#pragma once
#include "game/draw/model/draw_context.h"

// reads the vertex of a command: the next one of the animation frame, or an earlier one, which isn't projected again
void ModelVertex_Fetch(ModelDrawContext& context, u32 command, StripVertex& out);

// These two functions put the triangle's corners, or their reflections, into the geometry unit as its three newest points.
void Model_LoadTriangle(const ModelDrawContext& context);
void Model_LoadMirroredTriangle(const ModelDrawContext& context);
SVec3 Model_Mirror(const ModelDrawContext& context, const SVec3& position);  // mirrors a point at the height of the water or the reflecting floor

enum class Facing { AsModelled, Mirrored };
bool Model_TriangleVisible(const ModelDrawContext& context, u32 command, Facing facing, u32& slot);
