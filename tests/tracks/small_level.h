// A very small level that allows a race, so that a test can damage any part.
#pragma once
#include "core/types.h"
#include <cstring>
#include <vector>

class SmallLevel {
public:
    // Offsets in the payload; Size is the payload's length.
    static constexpr u32 Instances = 400, Model = 528, Checkpoints = 552, LaneTable = 588, Lane = 600, Mesh = 736, Quads = 768, Vertices = 952, Textures = 1096,
                         Nodes = 1144, Size = 1208;
    static constexpr u32 InstanceCount = 2, CheckpointCount = 3, QuadCount = 2, VertexCount = 9;

    SmallLevel();
    template <class T> void put(u32 at, T value) { std::memcpy(payload.data() + at, &value, sizeof value); }
    void link(u32 slot, u32 target);
    void unlink(u32 slot);  // removes the slot from the list of pointers; the payload stays unchanged
    std::vector<u8> file() const;

    std::vector<u8> payload;
    std::vector<u32> links;
};

std::vector<u8> SmallVrm_Image(u16 x, u16 y, u16 width, u16 height);
std::vector<u8> SmallVrm_List(const std::vector<std::vector<u8>>& images);
