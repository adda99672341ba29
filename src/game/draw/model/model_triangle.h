// Writes the drawing packet of a model's triangle.
#pragma once
#include "game/draw/model/draw_context.h"

// The triangle's points must be the geometry unit's three newest points. False: the arena is full.
bool Model_EmitTriangle(const ModelDrawContext& context, const ModelTriangle& triangle);
bool Model_EmitTriangleAt(const ModelDrawContext& context, const ModelTriangle& triangle, u32 otBase);

enum class TextureFound { None, Yes, Skip };  // None: the triangle needs no texture; Skip: its texture is missing or can't be used
TextureFound Model_FetchTextureLayout(const ModelDrawContext& context, u32 command, u32 (&texture)[3]);

// Light on a shiny model. `normal`: three signed bytes
u32 Color_EnvironmentShade(u32 normal, bool farSide);
u32 Color_DepthFade(u32 colour, u32 depth);
u32 Color_TintByMode(u32 mode, u32 colour);  // `mode`: ModelDrawContext::tintMode
