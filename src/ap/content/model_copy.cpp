/*
 * Rebuilds a model as one block of bytes in which pointers are kept as pairs of offsets, because
 * the buffer moves while it grows and the final address is known only in `place`. `make` walks
 * from the record to its LODs and their lists, appending each part and noting its links.
 * `m_isWhole` goes false at the first damaged part and stays so. Call `make` once per object:
 * `place` returns the start of the block, where the first record lies.
 */
#include "ap/content/model_copy.h"

#include "game/engine/formats/frame_reader.h"
#include "game/engine/formats/model_gate.h"
#include "game/engine/mempack.h"

#include <cstring>

bool ModelCopy::make(const ModelRecord& model) {
    const u32 record = add(&model, sizeof model);
    // A negative count is raised to 0, as it would turn into a huge u64.
    const ModelLod* const lods = m_from.find(model.lods, u64(std::max<i32>(model.lodCount, 0)));
    if (!lods) return false;
    const u32 first = add(lods, sizeof *lods * u32(model.lodCount));
    link(record + offsetof(ModelRecord, lods), first);
    // The LOD table was added in one piece, so the copy of LOD i lies i sizes behind `first`,
    // whatever is appended later.
    for (i32 i = 0; i < model.lodCount; ++i) copyLod(lods[i], first + u32(i * i32(sizeof *lods)));
    return m_isWhole;
}

ModelRecord* ModelCopy::place() const {
    u8* const memory = static_cast<u8*>(AllocMem(i32(m_bytes.size())));
    std::memcpy(memory, m_bytes.data(), m_bytes.size());
    const u32 base = PsxSpace_ToConsole(memory);
    // Turns offsets into console addresses. Slots cleared earlier have no link and stay null.
    for (const auto& [slot, target] : m_links) {
        const u32 address = base + target;
        std::memcpy(memory + slot, &address, sizeof address);
    }
    return reinterpret_cast<ModelRecord*>(memory);
}

u32 ModelCopy::add(const void* data, std::size_t size) {
    const u32 at = u32(m_bytes.size());
    m_bytes.insert(m_bytes.end(), static_cast<const u8*>(data), static_cast<const u8*>(data) + size);
    // Pads with zeros to a multiple of 4, such as 10 bytes to 12, so that each part starts
    // aligned. `data` mustn't point into `m_bytes`, which may move during the insert.
    m_bytes.resize((m_bytes.size() + 3) & ~std::size_t(3));
    return at;
}

// Copies a list, and links the pointer at `slot` to the copy. A list that isn't completely in the file makes the whole model invalid.
template <class T> void ModelCopy::copyList(ConsolePtr<T> list, u64 count, u32 slot) {
    if (!list.raw || !count) return clear(slot);
    const T* const data = m_from.find(list, count);
    m_isWhole &= data != nullptr;
    if (data) link(slot, add(data, count * sizeof(T)));
}

void ModelCopy::copyTextures(const ModelLod& lod, u32 count, u32 slot) {
    const ConsolePtr<TextureLayout>* const table = count ? m_from.find(lod.textures, count) : nullptr;
    if (!table) return clear(slot);
    const u32 copy = add(table, count * sizeof *table);
    link(slot, copy);
    for (u32 i = 0; i < count; ++i) {
        const TextureLayout* const layout = m_from.find(table[i]);
        // The copied entry still holds an address in the source level. It is cleared first, so a
        // texture that can't be found becomes null and doesn't spoil the model.
        clear(copy + 4 * i);
        if (!layout) continue;
        // The change is made to a copy, so the source level keeps its layout. Entries that share a
        // layout get one copy each.
        TextureLayout own = *layout;
        m_changeLayout(own);
        link(copy + 4 * i, add(&own, sizeof own));
    }
}

void ModelCopy::copyAnimations(const ModelLod& lod, u32 vertices, u32 slot) {
    const ConsolePtr<ModelAnimation>* const table = lod.animationCount ? m_from.find(lod.animations, lod.animationCount) : nullptr;
    if (!table) return clear(slot);
    const u32 copy = add(table, lod.animationCount * sizeof *table);
    link(slot, copy);
    for (u32 i = 0; i < lod.animationCount; ++i) {
        if (!table[i].raw) continue;
        const ModelAnimation* const animation = m_from.find(table[i]);
        // The frames follow the header directly: 3 stored frames of 100 bytes make 300 bytes
        // behind it. The whole range must lie in the file before `add` reads it.
        const u64 size = animation ? sizeof *animation + u64(ModelAnimation_StoredFrames(*animation)) * animation->frameSize : 0;
        m_isWhole &= animation && m_from.offsetOf(table[i].raw, size) != LevelData::Nowhere;
        if (!m_isWhole) return;
        const u32 own = add(animation, size);
        link(copy + 4 * i, own);
        copyList(animation->packing, vertices, own + offsetof(ModelAnimation, packing));
    }
}

void ModelCopy::copyFrame(const ModelLod& lod, u32 vertices, u32 slot) {
    const ModelFrame* const frame = m_from.find(lod.frame);
    if (!frame) return clear(slot);
    const u32* const packing = m_from.find(lod.packing, vertices);
    // Without packing a vertex takes 3 bytes, so 50 vertices need 150 bytes after `verticesAt`.
    const u32 size = frame->verticesAt + (packing ? PackedFrame_Bytes(packing, vertices, g_frameForm.packed) : 3 * vertices);
    m_isWhole &= m_from.offsetOf(lod.frame.raw, size) != LevelData::Nowhere;
    if (m_isWhole) link(slot, add(frame, size));
}

void ModelCopy::copyLod(const ModelLod& lod, u32 at) {
    // The draw commands tell how long the other lists are, so nothing can be copied if they can't
    // be read. A failure in an earlier LOD stops here too.
    const auto needs = ModelCommands_Read(m_from, lod);
    m_isWhole &= needs && needs->vertices > 0;
    if (!m_isWhole) return;
    copyList(lod.commands, needs->bytes / 4, at + offsetof(ModelLod, commands));
    copyList(lod.colours, needs->colours, at + offsetof(ModelLod, colours));
    copyTextures(lod, needs->textures, at + offsetof(ModelLod, textures));
    copyList(lod.packing, needs->vertices, at + offsetof(ModelLod, packing));
    copyAnimations(lod, needs->vertices, at + offsetof(ModelLod, animations));
    copyFrame(lod, needs->vertices, at + offsetof(ModelLod, frame));
    // The copy has no texture animations, so the old pointer mustn't survive.
    clear(at + offsetof(ModelLod, animatedTexture));
    m_isWhole &= lod.frame.raw || lod.animationCount > 0;
}
