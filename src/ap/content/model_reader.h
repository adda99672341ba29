// What the multiworld's own models take over from those of a loaded level: textures and measures.
#pragma once
#include "ap/content/texture_reader.h"
#include "game/engine/formats/level_format.h"

// An opaque texture of just 16 x 16 (small) or 64 x 64 texels on the level's model with this id. Every pointer must lead into the file,
// which is loaded and has its pointers set.
bool Model_FindTexturePage(const LevelHeader* level, u32 fileSize, i32 modelId, bool small, TextureRegion& out);

struct ModelHeights {  // in world units
    i32 lift;          // from the lowest point up to the origin, 0 when none lies below
    i32 top, height;
};
// Of the first frame; false for a model without vertices.
bool Model_LargestSpan(const ModelRecord& model, i16 origin[3], i32& span);
bool Model_GroundOffsets(const ModelRecord& model, ModelHeights& out);
