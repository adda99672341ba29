// Measures models, and finds a square texture on a model.
#pragma once
#include "ap/content/texture_reader.h"
#include "game/engine/formats/level_format.h"

// Finds an opaque square texture on the level's model `modelId`. small: 16 x 16 texels, else 64 x 64. The file's pointers must already be addresses.
bool Model_FindTexturePage(const LevelHeader* level, u32 fileSize, i32 modelId, bool small, TextureRegion& out);

struct ModelHeights {  // in world units
    i32 lift;          // from the lowest point up to the origin; 0 when no point lies below the origin
    i32 top, height;
};
// Both measure the model's first frame. span: the largest of width, height and depth, before the model's scale is applied
bool Model_LargestSpan(const ModelRecord& model, i16 origin[3], i32& span);
bool Model_GroundOffsets(const ModelRecord& model, ModelHeights& out);
