// Writes the drawing packet of a model's triangle, with its texture and colours. The triangle's points are the three newest ones of the geometry unit.
#pragma once
#include "game/draw/model/draw_context.h"

// Both functions return false if the arena is full, and the caller stops. A triangle without a place in the ordering table, or without a texture that it
// needs, is left out.
bool Model_EmitTriangle(const ModelDrawContext& context, const ModelTriangle& triangle);
bool Model_EmitTriangleAt(const ModelDrawContext& context, const ModelTriangle& triangle, u32 otBase);

enum class TextureFound { None, Yes, Skip };  // None: the triangle needs no texture; Skip: its texture is missing or can't be used
TextureFound Model_FetchTextureLayout(const ModelDrawContext& context, u32 command, u32 (&texture)[3]);

// Light on a shiny model: the instance's colour, and white where the normal is parallel to InstanceView::highlight. The far side is darker.
u32 Color_EnvironmentShade(u32 normal, bool farSide);
u32 Color_DepthFade(u32 colour, u32 depth);
u32 Color_TintByMode(u32 mode, u32 colour);  // mode: like ModelDrawContext::tintMode
