// RGBA textures outside of the console's video memory.
#pragma once
#include "core/types.h"

u32 Renderer_WhiteTexture();                                              // a single white texel, for primitives without a texture
u32 Texture_CreateRgba(int width, int height);                            // shown without smoothing; has no pixels yet
u32 Texture_CreateLinearRgba(int width, int height, const void* pixels);  // shown with smoothing; `pixels` may be null
void Texture_UpdateRgba(u32 texture, int width, int height, const void* pixels);
void Texture_Delete(u32 texture);

void Textures_Create();  // creates the white texture, and the table of the console's colours, which stays bound to texture unit 1
void Textures_Destroy();
