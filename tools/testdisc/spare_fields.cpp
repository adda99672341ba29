/*
 * Overwrites unused fields of levels and models with random bytes, in place. A walk starts at a
 * level's header or a model's record and follows the stored offsets down to blocks, nodes,
 * animations and frames, so the links must be set before the noise is added. One generator, seeded
 * once, serves all files in turn: a seed gives the same bytes again only while the files and the
 * order of the fills stay the same.
 */
#include "spare_fields.h"

#include "core/ids/character.h"
#include "game/engine/formats/level_format.h"

#include <random>

namespace {
class Noise {  // fills unused fields of one file with random bytes
public:
    Noise(ArchiveFiles& files, std::size_t payload, std::mt19937& random) : m_files(files), m_payload(payload), m_random(random) {}

    void fillLevel() {
        LevelHeader& header = at<LevelHeader>(0);
        fill(header.spare360), fill(header.spare70), fill(header.spare80), fill(header.spare396);
        if (header.mesh.raw) fillMesh(at<LevelMesh>(header.mesh.raw));
        for (u32 i = 0; i < header.instanceCount; ++i) {
            InstanceDef& object = at<InstanceDef>(header.instances.raw + i * sizeof(InstanceDef));
            fill(object.pad26), fill(object.pad41);
        }
        fillModels(header.models.raw);
    }
    void fillModels(u32 list) {
        // The list holds offsets of models and ends with a zero. An offset of zero for the list
        // itself means that there is none.
        for (; list && at<u32>(list); list += 4) fillModel(at<u32>(list));
    }
    void fillModel(u32 place) {
        const ModelRecord& model = at<ModelRecord>(place);
        for (i16 i = 0; i < model.lodCount; ++i) {
            ModelLod& lod = at<ModelLod>(model.lods.raw + u32(i) * sizeof(ModelLod));
            fill(lod.spare16), fill(lod.pad30);
            // The two known bits keep their values, and the others can only be set, not cleared:
            // flags of 1 with a draw of 0xF6 become 0xF5.
            lod.flags |= u16(m_random() & ~KnownFlags);
            if (lod.frame.raw) fill(at<ModelFrame>(lod.frame.raw).spare);
            for (u32 a = 0; a < lod.animationCount; ++a) fillAnimation(at<u32>(lod.animations.raw + 4 * a));
        }
    }

private:
    static constexpr u32 KnownFlags = 3;
    // Places count from the start of the payload, as the stored links do.
    template <class T> T& at(u32 place) { return m_files.record<T>(m_payload + place); }
    template <class T> void fill(T& field) {
        for (u8& byte : std::span(reinterpret_cast<u8*>(&field), sizeof field)) byte = u8(m_random());
    }
    void fillMesh(LevelMesh& mesh) {
        fill(mesh.spare8), fill(mesh.spare20);
        for (u32 i = 0; i < mesh.blockCount; ++i) fill(at<LevelBlock>(mesh.blocks.raw + i * u32(sizeof(LevelBlock))).spare57);
        for (u32 i = 0; i < mesh.nodeCount; ++i) {
            CollNode& node = at<CollNode>(mesh.nodes.raw + i * sizeof(CollNode));
            fill(node.spare2), fill(node.leaf.spare16);
            if (!(node.flags & 1)) fill(node.inner.spare16), fill(node.inner.spare28);
        }
    }
    void fillAnimation(u32 place) {
        const ModelAnimation& animation = at<ModelAnimation>(place);
        // The frames follow the animation's head, and the step between them is the animation's own
        // `frameSize`, not the size of the struct.
        for (u32 i = 0; i < ModelAnimation_StoredFrames(animation); ++i) fill(at<ModelFrame>(place + u32(sizeof animation) + i * animation.frameSize).spare);
    }

    ArchiveFiles& m_files;
    std::size_t m_payload;
    std::mt19937& m_random;
};
}  // namespace

void Spares_Fill(ArchiveFiles& files, u32 seed) {
    using namespace ids::Archive;
    std::mt19937 random(seed);
    ArchiveFiles_EachLevel(files, [&](int, std::size_t payload) { Noise(files, payload, random).fillLevel(); });
    for (int file = SingleModel0; file < PackFourPlayers0 + ids::CharacterCount; ++file) {
        if (file == SharedVram || !files.isNew(file)) continue;
        // A pack has a list of models 4 bytes into its payload, while another file has a single
        // record right at the payload's start.
        const bool isPack = (file > SharedVram && file < MediumModel0) || (file >= PackTwoPlayers0 && file < LowModel0) || file >= PackFourPlayers0;
        Noise noise(files, files.at(file) + 4, random);
        isPack ? noise.fillModels(4) : noise.fillModel(0);
    }
}
