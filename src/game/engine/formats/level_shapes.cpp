/*
 * Decides whether the data at an offset looks like a certain part of a level, without trusting the
 * pointer that led there. The constructor collects the tables that LevelHeader and LevelMesh name
 * directly: instances, blocks and vertices. Most tests then check that the data refers to records
 * of these tables or has values in plausible ranges. `fits` picks the test for a part, while
 * treeNodes and animatedVertices also give the sizes that the caller stores.
 */
#include "game/engine/formats/level_shapes.h"

#include "game/engine/formats/sky_form.h"

#include <algorithm>
#include <cctype>

namespace {
constexpr u32 Most = 4096;  // longest list that is accepted, so that a walk through damaged data ends
// A child holds a node's number in its low 14 bits, and bit 14 marks a leaf: 0x4005 is leaf 5.
// NoChild has that bit set too, so it must be ruled out first.
constexpr u16 NoChild = 0xFFFF, LeafChild = 0x4000, ChildNumber = 0x3FFF;
constexpr u32 Nowhere = LevelData::Nowhere;
}  // namespace

// A pointer that leads nowhere gives an empty table. Its count of 0 makes hasRecord answer false,
// and its size of 1 avoids a division by 0.
template <class T> LevelShapes::Table LevelShapes::tableOf(ConsolePtr<T> pointer, u32 count) const {
    const u32 offset = m_level.offsetOf(pointer.raw, u64(count) * sizeof(T));
    return offset == Nowhere ? Table{} : Table{offset, count, sizeof(T)};
}

// The level must have a header, which isn't checked here. Only a reference to the level is kept,
// so it has to outlive this object.
LevelShapes::LevelShapes(const LevelData& level) : m_level(level) {
    const LevelHeader& header = *level.header();
    m_instances = tableOf(header.instances, header.instanceCount);
    if (const LevelMesh* const mesh = level.find(header.mesh)) {
        m_blocks = tableOf(mesh->blocks, mesh->blockCount);
        m_vertices = tableOf(mesh->vertices, mesh->vertexCount);
    }
    for (u32 i = 0; i < m_instances.count; ++i) m_models.push_back(level.offsetOf(level.at<InstanceDef>(m_instances.at)[i].model.raw));
    // Many instances can share a model. Without duplicates each model counts once when isModelList
    // looks for a majority.
    std::sort(m_models.begin(), m_models.end());
    m_models.erase(std::unique(m_models.begin(), m_models.end()), m_models.end());
}

// An empty list and a damaged one give the same result, so callers have to reject both. Damaged
// means that a pointer leads nowhere, the data ends first, or no 0 follows within the limit.
std::vector<u32> LevelShapes::listAt(u32 offset) const {
    std::vector<u32> found;
    for (; found.size() < Most; offset += 4) {
        const u32* const word = m_level.at<u32>(offset);
        if (!word) return {};
        if (!*word) return found;
        found.push_back(m_level.offsetOf(*word));
        if (found.back() == Nowhere) return {};
    }
    return {};
}

bool LevelShapes::isModel(u32 offset) const {
    constexpr int MostLods = 8;
    const ModelRecord* const model = m_level.at<ModelRecord>(offset);
    const auto isName = [](char c) { return !c || (c >= ' ' && c < 127); };
    // The cast matters: isalnum is undefined for negative values, which a plain char can have.
    return model && std::isalnum(u8(model->name[0])) && std::all_of(std::begin(model->name), std::end(model->name), isName) && model->lodCount > 0 &&
           model->lodCount <= MostLods && m_level.find(model->lods, u64(model->lodCount));
}

bool LevelShapes::isModelList(u32 offset) const {  // true: a list that contains most of the models of the level's objects
    std::vector<u32> models = listAt(offset);
    if (models.empty() || !std::all_of(models.begin(), models.end(), [&](u32 model) { return isModel(model); })) return false;
    std::sort(models.begin(), models.end());
    const auto isUsed = [&](u32 model) { return std::binary_search(models.begin(), models.end(), model); };
    // Of 10 models in use, at least 6 must be in the list. In a level without instances no list
    // passes, as 0 isn't more than 0.
    return 2 * std::size_t(std::count_if(m_models.begin(), m_models.end(), isUsed)) > m_models.size();
}

bool LevelShapes::isObjectList(u32 offset) const {
    const std::vector<u32> objects = listAt(offset);
    return !objects.empty() && std::all_of(objects.begin(), objects.end(), [&](u32 one) { return m_instances.hasRecord(one); });
}

bool LevelShapes::isTextureChain(u32 offset) const {  // a chain whose last word leads back to the first record
    constexpr int MostFrames = 256;
    u32 at = offset;
    for (u32 i = 0; i < Most; ++i) {
        const u32* const target = m_level.at<u32>(at);
        if (!target || m_level.offsetOf(*target) == Nowhere) return false;
        // Tested before the record is read, because the end of a chain is a lone word and not a
        // whole record.
        if (m_level.offsetOf(*target) == offset) return true;
        const AnimatedTexture* const record = m_level.at<AnimatedTexture>(at);
        if (!record || record->frameCount <= 0 || record->frameCount > MostFrames || record->shift < 0 || record->shift >= 32) return false;
        // Steps over the record and its frame addresses: with 5 frames, 12 + 20 = 32 bytes. The
        // limits on frameCount above keep a damaged record from causing a wild jump.
        at += u32(sizeof *record) + 4 * u32(record->frameCount);
    }
    return false;
}

u32 LevelShapes::animatedVertices(u32 offset) const {
    u32 count = 0;
    // The run ends at the first record whose vertex isn't in the mesh's table, or at the end of
    // the data.
    for (const AnimatedVertex* one; (one = m_level.at<AnimatedVertex>(offset + u64(count) * sizeof *one)); ++count)
        if (!m_vertices.hasRecord(m_level.offsetOf(one->vertex.raw))) break;
    return count;
}

bool LevelShapes::isFlight(u32 offset) const {
    constexpr u32 Least = 3;
    const auto* const path = m_level.at<FlightPath>(offset);
    if (!path || path->segmentCount < Least || path->segmentCount > Most) return false;
    u64 at = m_level.offsetOf(path->segments.raw);
    u32 points = 0;
    const FlightSegment* segment;
    // Each segment is followed by its points, so the next one can only be found by walking. A
    // segment without points ends the path.
    while ((segment = m_level.at<FlightSegment>(at)) && segment->pointCount > 0 && u32(segment->pointCount) <= Most) {
        points += u32(segment->pointCount);
        at += sizeof *segment + sizeof(FlightPoint) * u64(segment->pointCount);
    }
    // A null segment means that the data ended before the closing segment, and a negative or huge
    // count also fails here.
    return segment && segment->pointCount == 0 && points >= Least;
}

bool LevelShapes::isHorizon(u32 offset) const {
    constexpr i16 Farthest = 1024;
    constexpr u32 Colours = 1 << 24;
    const Horizon* const horizon = m_level.at<Horizon>(offset);
    if (!horizon || horizon->fillOn > 1 || horizon->fillColour >= Colours) return false;
    return std::all_of(std::begin(horizon->bands), std::end(horizon->bands), [](const HorizonBand& band) {
        return band.top < band.bottom && band.top > -Farthest && band.bottom < Farthest && band.topColour < Colours && band.bottomColour < Colours;
    });
}

bool LevelShapes::arePaths(u32 offset, u32 count, bool withAngles) const {
    constexpr u32 MostPaths = 64;
    constexpr i16 FullTurn = 4096;
    const LevelPath* const paths = count && count <= MostPaths ? m_level.at<LevelPath>(offset, count) : nullptr;
    bool hasPoints = false, hasAngles = true;
    for (u32 i = 0; paths && i < count; ++i) {
        const u32 points = paths[i].pointCount;
        // Three values a point is the least that either kind of path needs.
        if (points > Most || (points && !m_level.find(paths[i].points, u64(points) * 3))) return false;
        const i16* const values = m_level.find(paths[i].points, u64(points) * 6);
        hasPoints |= points > 0;
        hasAngles &= !points || values;
        // Of each six values the first three are the position and may be anything, the others must
        // be less than a full turn. Value 8 is skipped, value 9 is tested. If `values` is null,
        // hasAngles is already false and nothing is read.
        for (u32 n = 0; hasAngles && n < points * 6; ++n) hasAngles = n % 6 < 3 || (values[n] > -FullTurn && values[n] < FullTurn);
    }
    // The same data can't fit as both kinds, since hasAngles is compared with the kind that is
    // asked for.
    return hasPoints && hasAngles == withAngles;
}

// Parents may share a leaf, but no other node.
u32 LevelShapes::treeNodes(u32 offset) const {
    std::vector<bool> seen(ChildNumber + 1);
    std::vector<u16> waiting = {0};
    u32 count = 0;
    u64 blocksInLeaves = 0;
    while (!waiting.empty()) {
        const u16 child = waiting.back(), number = child & ChildNumber;
        waiting.pop_back();
        const CollNode* const node = m_level.at<CollNode>(offset + number * sizeof(CollNode));
        if (!node || node->boxMin.x > node->boxMax.x || node->boxMin.y > node->boxMax.y || node->boxMin.z > node->boxMax.z) return 0;
        // The highest number reached plus 1, not the number of visits: if only nodes 0, 1 and 5
        // are reached, the array still needs 6 records.
        count = std::max<u32>(count, number + 1u);
        // Either mark is enough for a leaf. Leaves skip the `seen` test below because they may be
        // shared.
        if (child & LeafChild || node->flags & 1) {
            const BlockSpan& blocks = node->leaf.blocks;
            if (blocks.count && (blocks.count > m_blocks.count || !m_blocks.hasRecord(m_level.offsetOf(blocks.first.raw)))) return 0;
            blocksInLeaves += blocks.count;
            continue;
        }
        // An inner node that is reached twice means a loop or a shared branch. Refusing it also
        // guarantees that the walk ends.
        if (seen[number]) return 0;
        seen[number] = true;
        for (const u16 next : node->inner.child)
            if (next != NoChild) waiting.push_back(next);
    }
    // A lone node is accepted only if it holds all blocks of the level, because a single record
    // could too easily look like a tree by chance.
    return blocksInLeaves && (count > 1 || blocksInLeaves == m_blocks.count) ? count : 0;  // the ground of a small level isn't divided
}

bool LevelShapes::fits(LevelPart part, u32 offset, u32 before) const {
    switch (part) {
    case LevelPart::Models: return isModelList(offset);
    case LevelPart::Objects: return isObjectList(offset);
    case LevelPart::AnimatedTextures: return isTextureChain(offset);
    // One record could be a chance match, so two in a row are required.
    case LevelPart::AnimatedVertices: return animatedVertices(offset) >= 2;
    case LevelPart::Flight: return isFlight(offset);
    case LevelPart::Sky: return SkyForm_Find(m_level, offset).has_value();
    case LevelPart::Background: return isModel(offset);
    case LevelPart::Horizon: return isHorizon(offset);
    case LevelPart::Paths: return arePaths(offset, before, false);
    case LevelPart::AnglePaths: return arePaths(offset, before, true);
    case LevelPart::Tree: return treeNodes(offset) > 0;
    case LevelPart::Count: break;
    }
    return false;
}
