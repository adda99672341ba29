// Turns a projected triangle of a model into a drawing packet. Its points are the three newest of the geometry unit.
#pragma once
#include "game/draw/model/draw_context.h"

// All give false when the arena is full: the caller stops. What has no place in the ordering table, or no texture where the look needs one, is
// left out without a word.
bool Model_EmitTriangle(const ModelDrawContext& context, const ModelTriangle& triangle);
bool Model_EmitTriangleAt(const ModelDrawContext& context, const ModelTriangle& triangle, u32 otBase);

enum class TextureFound { None, Yes, Skip };  // Skip: the triangle has a texture that the model lacks
TextureFound Model_FetchTextureLayout(const ModelDrawContext& context, u32 command, u32 (&texture)[3]);

// Half of the light that falls on a shiny model: its instance's colour from the sides, white where the highlight meets the normal.
u32 Color_EnvironmentShade(u32 normal, bool farSide);
u32 Color_DepthFade(u32 colour, u32 depth);
u32 Color_TintByMode(u32 mode, u32 colour);  // mode: the texture page word of marked objects
