/*
 * Decides whether a model in a loaded level can be drawn, and repairs what it can. pass() checks a
 * model's record and hands its levels of detail to passLods(), which runs passLod() on each. There
 * the commands are read first, because they tell how many vertices, textures and colours the
 * model's lists must hold; the checks of those lists, the animations, the frame and the texture
 * chain follow. Results are kept by offset, so asking again about a model repeats no work and no
 * repair.
 */
#include "game/engine/formats/model_gate.h"

#include "game/engine/formats/frame_reader.h"

#include <algorithm>
#include <cstdlib>

// Gives null if the entries don't lie in the level or their words can't take the role, so callers
// need just one test.
template <class T> T* ModelGate::claim(ConsolePtr<T> pointer, u64 count, WordRole role) {
    T* const found = m_file.find(pointer, count);
    return found && m_roles.claim(m_file.offsetOf(pointer.raw), count * sizeof(T), role) ? found : nullptr;
}

// The length starts at 4 bytes because the commands follow a leading word, and the end marker
// counts too: a single command gives 4 + 4 + 4 = 12 bytes. Reaching the end of the level without a
// marker gives none.
std::optional<ModelNeeds> ModelCommands_Read(const LevelData& file, const ModelLod& lod) {
    constexpr u32 Texture = 0x1FF, Colours = 0x80;
    const u32 start = file.offsetOf(lod.commands.raw);
    ModelNeeds needs;
    for (const u32* command; start != LevelData::Nowhere && (command = file.at<u32>(u64(start) + needs.bytes)); needs.bytes += 4) {
        if (*command == ModelCommand::End) return needs.bytes += 4, needs;
        needs.colours = std::max(needs.colours, (*command >> 9) % Colours + 1);
        if (*command <= ModelCommand::LastColour) {  // such a word names two colours
            needs.colours = std::max(needs.colours, (*command >> 2) % Colours + 1);
            continue;
        }
        needs.vertices += !(*command & ModelCommand::OldVertex);
        // The highest texture number is itself the length of the table, as 0 needs no entry.
        // Colours count from 0 and so need the + 1 above.
        needs.textures = std::max(needs.textures, *command & Texture);
    }
    return {};
}

// Plain vertices take 3 bytes each, so 10 vertices need 30. Packed ones need a packing word for
// each vertex, from which the length is computed; a length of 0 counts as damage.
bool ModelGate::hasFrame(u64 offset, ConsolePtr<u32> packing, u32 vertices) {
    const ModelFrame* const frame = offset % 4 ? nullptr : m_file.at<ModelFrame>(offset);
    if (!frame || !m_roles.claim(offset, sizeof *frame, WordRole::Checked)) return false;
    const u64 at = offset + frame->verticesAt;
    if (!packing.raw) return m_file.at<u8>(at, 3 * u64(vertices));
    const u32* const words = claim(packing, vertices);
    const u32 bytes = words && g_frameForm.knowsPacked ? PackedFrame_Bytes(words, vertices, g_frameForm.packed) : 0;
    return bytes && frame->verticesAt % 4 == 0 && m_file.at<u8>(at, bytes);
}

// Frames follow the header at a stride of frameSize: with 100 bytes, frame 2 begins 200 bytes
// after the header. One bad frame fails the whole animation.
bool ModelGate::hasAnimation(ConsolePtr<ModelAnimation> pointer, u32 vertices) {
    const ModelAnimation* const animation = claim(pointer);
    const u64 first = m_file.offsetOf(pointer.raw) + u64(sizeof *animation);
    for (u32 i = 0; animation && i < ModelAnimation_StoredFrames(*animation); ++i)
        if (!hasFrame(first + u64(i) * animation->frameSize, animation->packing, vertices)) return false;
    return animation;
}

bool ModelGate::hasAnimations(const ModelLod& lod, u32 vertices) {
    if (!lod.animationCount) return true;
    const auto* const all = claim(lod.animations, lod.animationCount);
    return all && std::all_of(all, all + lod.animationCount, [&](ConsolePtr<ModelAnimation> one) { return !one.raw || hasAnimation(one, vertices); });
}

// The model then stands still in its own frame or, if it has none, in the first frame of its first
// animation. passLod() checks that frame afterwards.
void ModelGate::holdFirstFrame(ModelLod& lod) {
    const auto* const first = m_file.find(lod.animations);
    const ModelAnimation* const animation = first ? m_file.find(*first) : nullptr;
    if (!lod.frame.raw && animation) {
        lod.frame.raw = first->raw + u32(sizeof *animation);
        lod.packing = animation->packing;
    }
    lod.animationCount = 0;
}

bool ModelGate::hasTextures(const ModelLod& lod, u32 count) {
    if (!count || !lod.textures.raw) return true;
    // isTextureChain() accepts only targets with this role, so passLod() has to check the textures
    // before the chain.
    const ConsolePtr<TextureLayout>* const table = claim(lod.textures, count, WordRole::ModelTextures);
    return table && std::all_of(table, table + count, [&](ConsolePtr<TextureLayout> layout) { return !layout.raw || m_file.find(layout); });
}

bool ModelGate::hasTextureChain(ConsolePtr<AnimatedTexture> first) {
    if (const auto known = m_chains.find(first.raw); known != m_chains.end()) return known->second;
    return m_chains[first.raw] = isTextureChain(first);
}

// Animated textures may write only to a model's table of textures.
bool ModelGate::isTextureChain(ConsolePtr<AnimatedTexture> first) {
    // Each record is followed directly by its layout pointers, so 3 frames take 12 bytes more than
    // the record itself. A word that equals the address of the first record ends the chain. The
    // position only grows, so a chain without an end fails where the level stops.
    u64 at = m_file.offsetOf(first.raw);
    while (const ConsolePtr<void>* const target = m_file.at<ConsolePtr<void>>(at)) {
        if (target->raw == first.raw) return m_roles.claimAlone(at, 4, WordRole::ModelChains);
        const AnimatedTexture* const record = m_file.at<AnimatedTexture>(at);
        const u64 frames = at + sizeof *record, count = record ? u16(record->frameCount) : 0;
        const auto* const layouts = record ? m_file.at<ConsolePtr<TextureLayout>>(frames, count) : nullptr;
        if (!layouts || !m_roles.is(m_file.offsetOf(target->raw), WordRole::ModelTextures)) return false;
        if (!std::all_of(layouts, layouts + count, [&](ConsolePtr<TextureLayout> layout) { return m_file.find(layout); })) return false;
        if (!m_roles.claimAlone(at, frames + 4 * count - at, WordRole::ModelChains)) return false;
        at = frames + 4 * count;
    }
    return false;
}

bool ModelGate::passLod(ModelLod& lod) {
    constexpr u32 MostCommands = 65536;
    const auto needs = m_roles.isWornOut() ? std::nullopt : ModelCommands_Read(m_file, lod);
    if (!needs || needs->bytes / 4 > MostCommands || !m_roles.claim(m_file.offsetOf(lod.commands.raw), needs->bytes, WordRole::Checked)) return false;
    if (!m_file.find(lod.colours, needs->colours) || !hasTextures(lod, needs->textures)) return false;
    if (!needs->textures) lod.textures = nullptr;  // an empty table is stored as a pointer to whatever follows
    // Must come before the check of the frame: holdFirstFrame() may set a new frame, and it clears
    // animationCount, which makes a bad frame fatal below.
    if (!hasAnimations(lod, needs->vertices)) holdFirstFrame(lod);
    if (lod.frame.raw && !hasFrame(m_file.offsetOf(lod.frame.raw), lod.packing, needs->vertices)) {
        if (!lod.animationCount) return false;
        lod.frame = nullptr;  // a model with animations needs no frame of its own
    }
    if (lod.animatedTexture.raw && !hasTextureChain(lod.animatedTexture)) lod.animatedTexture = nullptr;
    m_commands = std::max(m_commands, needs->bytes / 4);
    return true;
}

// A damaged level of detail is replaced by the nearest sound one.
bool ModelGate::passLods(ModelLod* lods, i32 count) {
    std::vector<i32> good;
    for (i32 i = 0; i < count; ++i)
        if (passLod(lods[i])) good.push_back(i);
    for (i32 i = 0; i < count && !good.empty(); ++i) {
        // On a tie the lower index wins, as the list is ascending: if 0 and 2 are sound, 1 becomes
        // a copy of 0. A sound entry is its own nearest, so the sources of the copies are never
        // overwritten.
        const i32 nearest = *std::ranges::min_element(good, {}, [=](i32 one) { return std::abs(one - i); });
        const u16 distance = lods[i].maxDistance;
        if (nearest != i) lods[i] = lods[nearest];
        lods[i].maxDistance = distance;
    }
    return !good.empty();
}

bool ModelGate::pass(u32 offset) {
    if (const auto known = m_known.find(offset); known != m_known.end()) return known->second.isSound;
    m_commands = 0;
    const auto answer = [&](bool good) {
        m_known[offset] = {good, m_commands};
        return good;
    };
    ModelRecord* const model = offset % 4 ? nullptr : m_file.at<ModelRecord>(offset);
    if (!model || !m_roles.claim(offset, sizeof *model, WordRole::Checked)) return answer(false);
    // Brings pointer and count into agreement, so that either one alone tells that the model has
    // nothing to draw.
    if (!model->lods.raw) model->lodCount = 0;
    if (model->lodCount == 0) model->lods = nullptr;
    if (model->lodCount <= 0) return answer(model->lodCount == 0);  // 0: a valid model that draws nothing; below 0: damaged
    ModelLod* const lods = claim(model->lods, u64(model->lodCount));
    return answer(lods && passLods(lods, model->lodCount));
}

u32 ModelGate::commandsOf(u32 offset) const {
    const auto known = m_known.find(offset);
    return known == m_known.end() ? 0 : known->second.commands;
}
