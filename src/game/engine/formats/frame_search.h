// Finds out how a disc's models store their vertices.
#pragma once
#include "game/engine/formats/frame_reader.h"

#include <string>

class FrameSearch {
public:
    void look(LevelCopy&& kart);  // takes samples from one of the disc's karts; kart: a file that begins with the kart's model
    FrameForm result() const;

private:
    struct Sample {  // an animation, or the only frame of a `ModelLod` without animations
        const u32* commands;
        const ModelFrame* frame;  // the first frame
        const u32* packed;
        u32 vertices, frameSize;
    };
    void addLod(const LevelData& file, const ModelLod& lod);
    void add(const LevelData& file, Sample sample, ConsolePtr<u32> packing, u32 frames);
    bool fits(const PackedWord& word) const;
    u32 strays(const PackedWord& word) const;
    bool isInsideOut(const FrameForm& form) const;

    std::vector<LevelCopy> m_karts;
    std::vector<Sample> m_samples;
};
std::vector<std::string> FrameForm_Describe(const FrameForm& form);
