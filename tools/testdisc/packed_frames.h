// Ways in which models may store their vertices, since nobody knows that of a player's disc. A variant of the disc has the height last, or packs the frames of
// animations.
#pragma once
#include "game/engine/formats/frame_reader.h"
#include "payload.h"

extern FrameForm g_frameStyle;  // form of all models that are made from now on
void FrameStyle_Choose(u32 number);

struct PackedFrames {
    std::vector<u32> words;  // one for each vertex
    std::vector<Blob> frames;
};
PackedFrames Frames_Pack(const std::vector<Blob>& frames, std::size_t vertices);  // packs the frames of one animation; they must not be packed yet
