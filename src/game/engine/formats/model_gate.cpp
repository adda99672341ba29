#include "game/engine/formats/model_gate.h"

#include <algorithm>

template <class T> T* ModelGate::claim(ConsolePtr<T> pointer, u64 count, WordRole role) {
    T* const found = m_file.find(pointer, count);
    return found && m_roles.claim(m_file.offsetOf(pointer.raw), count * sizeof(T), role) ? found : nullptr;
}

bool ModelGate::readCommands(const ModelLod& lod, Needs& needs) {
    constexpr u32 Texture = 0x1FF, Colours = 0x80;
    const u32 start = m_file.offsetOf(lod.commands.raw), colours = m_file.offsetOf(lod.colours.raw);
    if (start == LevelData::Nowhere || colours == LevelData::Nowhere) return false;
    u32 colourCount = 1;
    u64 at = start + 4;
    for (const u32* command; (command = m_file.at<u32>(at)); at += 4) {
        if (*command == ModelCommand::End) return m_roles.claim(start, at + 4 - start, WordRole::Checked) && m_file.at<u32>(colours, colourCount);
        colourCount = std::max(colourCount, (*command >> 9) % Colours + 1);
        if (*command <= ModelCommand::LastColour) {  // names two of them
            colourCount = std::max(colourCount, (*command >> 2) % Colours + 1);
            continue;
        }
        if (!(*command & ModelCommand::OldVertex)) ++needs.vertices;
        needs.textures = std::max(needs.textures, *command & Texture);
    }
    return false;
}

bool ModelGate::hasFrame(u64 offset, u32 vertices) {
    const ModelFrame* const frame = offset % 4 ? nullptr : m_file.at<ModelFrame>(offset);
    return frame && m_roles.claim(offset, sizeof *frame, WordRole::Checked) && m_file.at<u8>(offset + frame->verticesAt, 3 * u64(vertices));
}

bool ModelGate::hasAnimation(ConsolePtr<ModelAnimation> pointer, u32 vertices) {
    constexpr u16 HalfRate = 0x8000;
    const ModelAnimation* const animation = claim(pointer);
    if (!animation || animation->extra.raw) return false;  // compressed frames are not understood
    const u32 count = animation->frameCount & ~HalfRate, stored = animation->frameCount & HalfRate ? count / 2 + 1 : count;
    const u64 first = m_file.offsetOf(pointer.raw) + sizeof *animation;
    for (u32 i = 0; i < stored; ++i)
        if (!hasFrame(first + u64(i) * animation->frameSize, vertices)) return false;
    return true;
}

bool ModelGate::hasAnimations(const ModelLod& lod, u32 vertices) {
    if (!lod.animationCount) return true;
    const auto* const all = claim(lod.animations, lod.animationCount);
    return all && std::all_of(all, all + lod.animationCount, [&](ConsolePtr<ModelAnimation> one) { return !one.raw || hasAnimation(one, vertices); });
}

void ModelGate::holdFirstFrame(ModelLod& lod) {
    const auto* const first = m_file.find(lod.animations);
    if (!lod.frame.raw && first && m_file.find(*first)) lod.frame.raw = first->raw + u32(sizeof(ModelAnimation));
    lod.animationCount = 0;
}

bool ModelGate::hasTextures(const ModelLod& lod, u32 count) {
    if (!count || !lod.textures.raw) return true;
    const ConsolePtr<TextureLayout>* const table = claim(lod.textures, count, WordRole::ModelTextures);
    return table && std::all_of(table, table + count, [&](ConsolePtr<TextureLayout> layout) { return !layout.raw || m_file.find(layout); });
}

// It writes the layouts that it shows into the tables of textures.
bool ModelGate::hasTextureChain(ConsolePtr<AnimatedTexture> first) {
    u64 at = m_file.offsetOf(first.raw);
    const u64 start = at;
    while (const ConsolePtr<void>* const target = m_file.at<ConsolePtr<void>>(at)) {
        if (target->raw == first.raw) return m_roles.claim(at, 4, WordRole::ShownTextures);
        const AnimatedTexture* const record = m_file.at<AnimatedTexture>(at);
        const u64 frames = at + sizeof *record, count = record ? u16(record->frameCount) : 0;
        const auto* const layouts = record ? m_file.at<ConsolePtr<TextureLayout>>(frames, count) : nullptr;
        if (!layouts || !m_roles.is(m_file.offsetOf(target->raw), WordRole::ModelTextures)) return false;
        if (!std::all_of(layouts, layouts + count, [&](ConsolePtr<TextureLayout> layout) { return m_file.find(layout); })) return false;
        if (!m_roles.claim(at, frames + 4 * count - at, WordRole::ShownTextures)) return false;
        at = frames + 4 * count;
    }
    return start == LevelData::Nowhere;
}

bool ModelGate::passLod(ModelLod& lod) {
    Needs needs;
    if (!readCommands(lod, needs) || !hasTextures(lod, needs.textures)) return false;
    if (!hasAnimations(lod, needs.vertices)) holdFirstFrame(lod);
    if (!lod.animationCount && lod.frame.raw && !hasFrame(m_file.offsetOf(lod.frame.raw), needs.vertices)) return false;
    if (lod.animatedTexture.raw && !hasTextureChain(lod.animatedTexture)) lod.animatedTexture = nullptr;
    return true;
}

bool ModelGate::pass(u32 offset) {
    const auto known = std::lower_bound(m_known.begin(), m_known.end(), std::pair(offset, false));
    if (known != m_known.end() && known->first == offset) return known->second;
    const auto answer = [&](bool good) {
        m_known.insert(known, {offset, good});
        return good;
    };
    const ModelRecord* const model = offset % 4 ? nullptr : m_file.at<ModelRecord>(offset);
    if (!model || !m_roles.claim(offset, sizeof *model, WordRole::Checked)) return answer(false);
    if (model->lodCount <= 0 || !model->lods.raw) return answer(model->lodCount == 0 || !model->lods.raw);  // nothing to be seen
    ModelLod* const lods = claim(model->lods, u64(model->lodCount));
    return answer(lods && std::all_of(lods, lods + model->lodCount, [&](ModelLod& lod) { return passLod(lod); }));
}
