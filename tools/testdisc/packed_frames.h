// Packs the frames of animations. A player's disc may have packed frames, so some variants of the test disc have packed frames, too.
#pragma once
#include "game/engine/formats/frame_reader.h"
#include "payload.h"

extern FrameForm g_frameStyle;  // form in which models are stored; a change counts for the models made later
void FrameStyle_Choose(u32 number);

struct PackedFrames {
    std::vector<u32> words;  // for each vertex a word that says how its coordinates are packed (frame_reader.h)
    std::vector<Blob> frames;
};
PackedFrames Frames_Pack(const std::vector<Blob>& frames, std::size_t vertices);  // packs the frames of one animation; they must not be packed yet
