// Recognises the parts of a level by the shape of their data.
#pragma once
#include "game/engine/formats/level_places.h"

class LevelShapes {
public:
    explicit LevelShapes(const LevelData& level);

    bool fits(LevelPart part, u32 offset, u32 before) const;  // before: the word before the pointer that leads to `offset`
    u32 treeNodes(u32 offset) const;                          // number of nodes; 0: not a tree
    u32 animatedVertices(u32 offset) const;                   // number of AnimatedVertex records in a row at the offset

private:
    bool isModel(u32 offset) const;
    bool isModelList(u32 offset) const;
    bool isObjectList(u32 offset) const;
    bool isTextureChain(u32 offset) const;
    bool isFlight(u32 offset) const;
    bool isHorizon(u32 offset) const;
    bool arePaths(u32 offset, u32 count, bool withAngles) const;
    std::vector<u32> listAt(u32 offset) const;  // targets of a list of pointers that a 0 ends; empty if the list is damaged

    struct Table {  // records of one kind in a row, found through the level's header
        u32 at = 0, count = 0, size = 1;
        bool hasRecord(u32 offset) const { return offset >= at && (offset - at) % size == 0 && (offset - at) / size < count; }
    };
    template <class T> Table tableOf(ConsolePtr<T> pointer, u32 count) const;

    const LevelData& m_level;
    Table m_instances, m_blocks, m_vertices;
    std::vector<u32> m_models;  // offsets of the instances' models, ascending
};
