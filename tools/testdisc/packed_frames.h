// Packs the frames of animations, as they may be packed on a player's disc.
#pragma once
#include "game/engine/formats/frame_reader.h"
#include "payload.h"

extern FrameForm g_frameStyle;  // how models that are made from now on store their vertices
void FrameStyle_Choose(u32 number);

struct PackedFrames {
    std::vector<u32> words;  // for each vertex a word that says how its coordinates are packed (frame_reader.h)
    std::vector<Blob> frames;
};
// `frames`: one animation, with three bytes for each vertex; `vertices`: number of vertices in a frame
PackedFrames Frames_Pack(const std::vector<Blob>& frames, std::size_t vertices);
