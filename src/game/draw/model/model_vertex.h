// Vertices of models: out of the frame, into the view, and which triangles of them are seen. Each vertex is projected once, however many
// triangles share it.
#pragma once
#include "game/draw/model/draw_context.h"

void ModelVertex_Fetch(ModelDrawContext& context, u32 command, StripVertex& out);

// Put the strip's corners, or their images in the water, into the geometry unit as its three newest points.
void Model_LoadTriangle(const ModelDrawContext& context);
void Model_LoadMirroredTriangle(const ModelDrawContext& context);
SVec3 Model_Mirror(const ModelDrawContext& context, const SVec3& position);

enum class Facing { AsModelled, Mirrored };
bool Model_TriangleVisible(const ModelDrawContext& context, u32 command, Facing facing, u32& slot);
