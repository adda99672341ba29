// Packs the frames of animations. The usual test disc has plain frames, but a player's disc may have packed ones, so variants of the test disc have these, too.
#pragma once
#include "game/engine/formats/frame_reader.h"
#include "payload.h"

extern FrameForm g_frameStyle;  // form in which models are stored; a change counts for the models made later
void FrameStyle_Choose(u32 number);

struct PackedFrames {
    std::vector<u32> words;  // one for each vertex
    std::vector<Blob> frames;
};
PackedFrames Frames_Pack(const std::vector<Blob>& frames, std::size_t vertices);  // packs the frames of one animation; they must not be packed yet
