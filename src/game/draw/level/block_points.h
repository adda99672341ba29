// Prepares the nine points of a level block for drawing.
#pragma once
#include "game/engine/scratchpad.h"

// source of `ProjVertex::attribute`: First: `LevelVertex::attribute`; Second: texture coordinates in the lower half of `LevelVertex::secondColour`
enum class PointData { First, Second };

// False: a point is too near, so the block belongs into `LevelPass::nearBlocks`.
bool LevelBlock_ProjectChecked(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out, PointData data);
void LevelBlock_Project(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out, PointData data);
bool LevelBlock_ProjectTriple(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out, const u8 (&points)[3], PointData data);

// darkens points by their horizontal distance from the camera, from 3072 units on, to black at 4096; the geometry unit's far colour must be black
void LevelBlock_FadeByDistance(VertexBlock& out);

void Block_ProjectCorners(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out);
void Block_ProjectMiddles(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out);

// Moves a distant middle point towards the middle between two corners. This softens the change to a single quad for the whole block, farther away.
void Vertex_Geomorph(VertexBlock& points, const LevelVertex* vertices, const LevelBlock& block, int point, int edgeA, int edgeB);

void LevelBlock_GeomorphMiddles(VertexBlock& points, const LevelVertex* vertices, const LevelBlock& block);

void Edge_Split(ProjVertex& middle, const ProjVertex& a, const ProjVertex& b);
