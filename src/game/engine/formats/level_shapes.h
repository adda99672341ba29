// Does such a part of a level begin here? None of the answers needs a sound level.
#pragma once
#include "game/engine/formats/level_places.h"

class LevelShapes {
public:
    explicit LevelShapes(const LevelData& level);

    bool fits(LevelPart part, u32 offset) const;
    u32 treeNodes(u32 offset) const;         // how many nodes the tree has, 0 when it is none
    u32 animatedVertices(u32 offset) const;  // how many follow one another

private:
    bool isModel(u32 offset) const;
    bool isModelList(u32 offset) const;
    bool isObjectList(u32 offset) const;
    bool isTextureChain(u32 offset) const;
    bool isFlight(u32 offset) const;
    bool isHorizon(u32 offset) const;
    std::vector<u32> listAt(u32 offset) const;  // the targets of pointers that a zero ends; none when it ends otherwise

    struct Table {  // records of a known place
        u32 at = 0, count = 0, size = 1;
        bool hasRecord(u32 offset) const { return offset >= at && (offset - at) % size == 0 && (offset - at) / size < count; }
    };
    template <class T> Table tableOf(ConsolePtr<T> pointer, u32 count) const;

    const LevelData& m_level;
    Table m_instances, m_blocks, m_vertices;
    std::vector<u32> m_models;  // of the instances, ascending
};
