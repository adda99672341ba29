// Vertices of models: out of the frame, into the view, and which triangles of them are seen.
#pragma once
#include "game/draw/model/draw_context.h"

StripVertex ModelVertex_Fetch(ModelDrawContext& context, u32 command);

// Project the strip's corners: all of them, or the newest one, whose two neighbours the geometry unit still holds.
void Model_ProjectWindow(const ModelDrawContext& context);
void Model_ProjectNextVertex(const ModelDrawContext& context, bool fan);
// The same for the image in the water, which keeps points of its own.
void Model_ProjectWindowReflected(ModelDrawContext& context);
void Model_ProjectNextVertexReflected(ModelDrawContext& context, bool fan);
SVec3 Model_Mirror(const ModelDrawContext& context, const SVec3& position);

enum class Facing { AsModelled, Mirrored };
bool Model_TriangleVisible(const ModelDrawContext& context, u32 command, Facing facing, u32& slot);
