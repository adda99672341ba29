// The nine points of a level block, projected into a vertex block of the scratchpad.
#pragma once
#include "game/engine/scratchpad.h"

enum class PointData { First, Second };  // texture coordinates: the vertex's own, or those in its second colour

// False when a point lies too near to be projected; then the block is for the drawers of near blocks.
bool LevelBlock_ProjectChecked(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out, PointData data);
void LevelBlock_Project(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out, PointData data);
bool LevelBlock_ProjectTriple(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out, const u8 (&points)[3], PointData data);

void LevelBlock_FadeByDistance(VertexBlock& out);  // to black, 3072 to 4096 from the camera; the far colour must be black

void Block_ProjectCorners(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out);
void Block_ProjectMiddles(const LevelVertex* vertices, const LevelBlock& block, VertexBlock& out);

// Pulls a far middle towards the middle of its edge, and its colour towards the second one, so that a block which is about to be drawn as
// one quad is already flat. Every drawer does it, or neighbours in different lists would show a crack.
void Vertex_Geomorph(VertexBlock& points, const LevelVertex* vertices, const LevelBlock& block, int point, int edgeA, int edgeB);

void LevelBlock_GeomorphMiddles(VertexBlock& points, const LevelVertex* vertices, const LevelBlock& block);

void Edge_Split(ProjVertex& middle, const ProjVertex& a, const ProjVertex& b);
