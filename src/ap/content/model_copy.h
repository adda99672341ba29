// A copy of one model from a level file, without texture animations.
#pragma once
#include "game/engine/formats/level_data.h"

#include <cstring>
#include <functional>

class ModelCopy {
public:
    // `from`: a level that `LevelGate_Pass` has accepted. `changeLayout` may point each texture of the copy to another picture.
    ModelCopy(const LevelData& from, std::function<void(TextureLayout&)> changeLayout) : m_from(from), m_changeLayout(std::move(changeLayout)) {}

    bool make(const ModelRecord& model);  // false: the model is damaged or empty
    ModelRecord* place() const;           // copies the model into the level memory; call after a successful `make`

private:
    u32 add(const void* data, std::size_t size);  // appends the data to `m_bytes` and returns its place there
    void link(u32 slot, u32 target) { m_links.push_back({slot, target}); }
    void clear(u32 slot) { std::memset(&m_bytes[slot], 0, 4); }
    template <class T> void copyList(ConsolePtr<T> list, u64 count, u32 slot);
    void copyTextures(const ModelLod& lod, u32 count, u32 slot);
    void copyAnimations(const ModelLod& lod, u32 vertices, u32 slot);
    void copyFrame(const ModelLod& lod, u32 vertices, u32 slot);
    void copyLod(const ModelLod& lod, u32 at);

    const LevelData& m_from;
    const std::function<void(TextureLayout&)> m_changeLayout;
    std::vector<u8> m_bytes;
    std::vector<std::pair<u32, u32>> m_links;  // places in `m_bytes`: of a pointer and of its target
    bool m_isWhole = true;
};
