/*
 * Goes through the bytes of a level, a single model or a pack of models and mends them in place:
 * unsound parts are emptied, cut off or set to null so that the rest can still be used. For a
 * level, one LevelGate makes one pass from the header outwards. Objects come first because blocks,
 * colliders and object lists lead to them; then comes the mesh, whose vertex table the moving
 * vertices need. The checks of a pass share one WordRoles, where they claim the bytes they accept
 * for a role, and a failed claim counts as damage. The functions at the end repeat whole passes
 * with fresh state until one changes no byte.
 */
#include "game/engine/formats/level_gate.h"

#include "core/ids/geometry.h"
#include "game/engine/formats/icon_gate.h"
#include "game/engine/formats/model_gate.h"
#include "game/engine/formats/sky_form.h"
#include "game/engine/formats/sky_gate.h"
#include "game/engine/formats/way_gate.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr u32 Nowhere = LevelData::Nowhere;
// A count above its limit is turned into 0 before the table is looked up, so the table counts as
// missing. 65536 blocks keep each block number within the 16 bits of LevelBlock::visibility, and
// 0x4000 nodes keep each node number within the 14 bits of ChildNumber.
constexpr u32 MostBlocks = 65536, MostNodes = 0x4000, MostEntries = 65536;
constexpr u16 NoChild = 0xFFFF, LeafChild = 0x4000, ChildNumber = 0x3FFF;

// Limits for the work of a frame: parts of a level that are sound by themselves could together take seconds.
constexpr u32 MostColliders = 0x4000, MostDrawCommands = 1 << 21, MostSkyTriangles = 32768, MostPatternTexels = 1024 * 512;

// State of a single pass. The tables and roles describe the bytes as this pass found them, so a
// further pass needs a new object. The level must have a header, because the constructor
// dereferences it, and `m_roles` must stay declared before `m_models`, which is built with it.
class LevelGate {
public:
    LevelGate(const LevelData& level, bool isDriven)
        : m_isDriven(isDriven), m_level(level), m_header(*level.header()), m_roles(level.bytes.size()), m_models(level, m_roles) {}

    GateVerdict run();

private:
    // A claimed array of records in the level. An empty table has a null `first` and a count of 0,
    // and `has` then refuses every offset.
    template <class T> struct Table {
        T* first = nullptr;
        u32 count = 0, offset = 0;
        // Example: 10 blocks of 92 bytes at offset 1000. Offset 1092 is block 1, with up to 9
        // entries from there on; offset 1100 is refused because 100 isn't a multiple of 92. The
        // count is compared by subtraction, so a huge `entries` can't wrap round.
        bool has(u32 at, u32 entries = 1) const {  // at: offset in the level; true: the table has at least `entries` records from there on
            const u32 way = at - offset;
            return at != Nowhere && at >= offset && way % sizeof(T) == 0 && way / sizeof(T) < count && entries <= count - way / sizeof(T);
        }
    };
    // Gives an empty table if the count is 0, the records don't fit in the level or the claim
    // fails, so callers need to test just `count` or `first`. The count is 64 bits wide to keep
    // the size in bytes from overflowing.
    template <class T> Table<T> table(ConsolePtr<T> pointer, u64 count, WordRole role = WordRole::Checked) {
        T* const first = count ? m_level.find(pointer, count) : nullptr;
        const u32 offset = m_level.offsetOf(pointer.raw);
        return first && m_roles.claim(offset, count * sizeof(T), role) ? Table<T>{first, u32(count), offset} : Table<T>{};
    }
    template <class T> bool isEntry(const Table<T>& all, ConsolePtr<T> one) const { return all.has(m_level.offsetOf(one.raw)); }
    // Merges a name only with the one directly before it; the same name can appear again after a
    // different one.
    void leaveOut(const char* what) {
        if (m_verdict.leftOut.empty() || m_verdict.leftOut.back() != what) m_verdict.leftOut.push_back(what);
    }
    // A null part is left alone and not reported, since a level may lack it. Callers can therefore
    // pass a false `isSound` for a part that isn't there.
    template <class T> void keep(ConsolePtr<T>& part, bool isSound, const char* what) {
        if (!part.raw || isSound) return;
        part = nullptr;
        leaveOut(what);
    }

    const char* passMesh();
    void passBlock(LevelBlock& block, u32 number, u32 vertices);
    void passNode(u32 number, const Table<CollNode>& nodes, const Table<LevelBlock>& blocks);
    void passTree(const Table<CollNode>& nodes, u32 blocks);
    std::optional<u32> countColliders(ConsolePtr<InstanceCollider> first);
    void passInstances();
    bool isObjectList(ConsolePtr<ConsolePtr<InstanceDef>> list);
    void passVisibility(LevelBlock& block);
    bool isModelList();
    void passMovingVertices();
    bool isSky(ConsolePtr<void> pointer);
    bool isTextureChain(ConsolePtr<AnimatedTexture> first);
    bool arePatterns(ConsolePtr<void> pointer);
    void passLanes();
    void passCheckpoints();
    void passWeather();

    const bool m_isDriven;
    const LevelData& m_level;
    LevelHeader& m_header;
    WordRoles m_roles;
    ModelGate m_models;
    Table<InstanceDef> m_instances;
    // Filled by passNode and read by passTree, which has to add up the colliders again for each
    // way to a leaf.
    std::vector<u32> m_colliders;     // number of colliders in each leaf, by the leaf's number in the tree
    std::vector<u32> m_drawCommands;  // for each word in a list of objects: cost of drawing the objects from there on
    Table<LevelVertex> m_vertices;
    GateVerdict m_verdict;
};

void LevelGate::passBlock(LevelBlock& block, u32 number, u32 vertices) {
    constexpr u32 Bits = 32;
    // A single bad vertex number condemns the block, but the block stays in its place: leaves
    // refer to runs of blocks, and the visibility bits go by block number.
    if (std::any_of(std::begin(block.vertex), std::end(block.vertex), [=](u16 vertex) { return vertex >= vertices; })) {
        std::fill(std::begin(block.vertex), std::end(block.vertex), 0);  // shrinks the damaged block to a point
        block.quadFlags = QuadFlag::NotSolid;
        leaveOut("pieces of ground");
    }
    constexpr u32 Orders = 24, OrderBits = 31;
    // Four corners have 24 orders, so of the 32 values that five bits can hold, 24 to 31 are
    // invalid and become order 0. The four fields start at bits 8, 13, 18 and 23; the other bits
    // of the word are kept.
    for (int shift = 8; shift < 28; shift += 5)
        if ((block.drawWord >> shift & OrderBits) >= Orders) block.drawWord &= ~(OrderBits << shift);
    // Always worked out from the block's number, whatever the file says. Within each group of 32
    // the bits run backwards: block 0 gets 31, block 5 gets 26, block 37 gets 32 + 31 - 5 = 58.
    block.visibility = u16((number & ~(Bits - 1)) + Bits - 1 - number % Bits);  // the block's bit in lists of visible blocks
    passVisibility(block);
}

void LevelGate::passVisibility(LevelBlock& block) {
    if (!block.lists.raw) return;
    LevelVisibility* const lists = m_level.find(block.lists);
    // In the file these words are addresses of InstanceDef records, although the field is declared
    // for Instance, so the list goes through the same check as the header's `objects`. A bad list
    // costs the block its whole LevelVisibility, not just the list.
    const bool isSound =
        lists && m_roles.claim(m_level.offsetOf(block.lists.raw), sizeof *lists, WordRole::Checked) &&
        (!lists->instances.raw || isObjectList(ConsolePtr<ConsolePtr<InstanceDef>>(reinterpret_cast<ConsolePtr<ConsolePtr<InstanceDef>>&>(lists->instances))));
    keep(block.lists, isSound, "what a place sees");
}

// Gives the number of colliders before the end of the list, or nothing if the list is unsound. An
// empty list is sound and gives 0. Needs `m_instances`, because a collider's owner must be null or
// an entry of that table.
std::optional<u32> LevelGate::countColliders(ConsolePtr<InstanceCollider> first) {
    const u32 start = m_level.offsetOf(first.raw);
    u64 at = start;
    // The claim includes the word that ends the list: three colliders of 32 bytes make 96 bytes,
    // 100 are claimed, and 96 / 32 = 3 is returned.
    const auto answer = [&](bool good) {
        return good && m_roles.claim(start, at + 4 - start, WordRole::Checked) ? std::optional(u32((at - start) / sizeof(InstanceCollider))) : std::nullopt;
    };
    // Each record costs 8, its length in words, before it is read. Many leaves may lead to long
    // lists, and this bounds the total work. The first word of a record ends the list if its
    // flags, kind and band are all 0.
    for (const InstanceCollider* collider; m_roles.spend(sizeof *collider / 4) && (collider = m_level.at<InstanceCollider>(at));) {
        if (!(collider->flags | collider->kind | collider->band)) return answer(true);
        if (collider->owner.raw && !isEntry(m_instances, collider->owner)) return {};
        at += sizeof *collider;
    }
    const u32* const end = m_level.at<u32>(at);  // if the file ends here, a single 0 is enough to end the list
    return answer(end && !*end);
}

void LevelGate::passNode(u32 number, const Table<CollNode>& nodes, const Table<LevelBlock>& blocks) {
    CollNode& node = nodes.first[number];
    if (!(node.flags & 1)) {
        // The leaf mark is set anew from the node that the number leads to, so later code can rely
        // on it: a link 0x0005 to a leaf becomes 0x4005. Numbers beyond the table become NoChild.
        // After this every remaining child number is a valid index, which passTree needs.
        for (u16& child : node.inner.child) {
            if (child == NoChild) continue;
            const u32 next = child & ChildNumber;
            child = next < nodes.count ? u16(next | (nodes.first[next].flags & 1 ? LeafChild : 0)) : NoChild;
        }
        return;
    }
    // A leaf without blocks also loses its pointer, but only a leaf that claimed to have blocks is
    // reported.
    BlockSpan& span = node.leaf.blocks;
    if (!span.count || !blocks.has(m_level.offsetOf(span.first.raw), span.count)) {
        if (span.count) leaveOut("pieces of ground");
        span = {};
    }
    const auto colliders = node.leaf.colliders.raw ? countColliders(node.leaf.colliders) : std::nullopt;
    keep(node.leaf.colliders, colliders.has_value(), "what stands in the way");
    m_colliders[number] = colliders.value_or(0);
}

// A search for collisions visits a leaf once for each way to the leaf, so shared leaves and blocks have a limit.
void LevelGate::passTree(const Table<CollNode>& nodes, u32 blocks) {
    // Allows two visits for each block on average. With 100 blocks, a leaf of 50 can be reached
    // four times; the fifth link to it is cut.
    u64 groundLeft = 2 * u64(blocks), colliders = 0;
    std::vector<bool> isEntered(nodes.count);
    std::vector<u32> open;
    // An inner node is entered once, and a second link to it is cut. This rules out loops and
    // keeps the number of ways through the tree from multiplying.
    const auto enterInner = [&](u32 number) {
        if (isEntered[number]) return false;
        isEntered[number] = true;
        open.push_back(number);
        return true;
    };
    // Too much ground makes this fail, and the caller cuts the link. Too many colliders cost the
    // leaf just its colliders, while its ground stays. The sum of colliders doesn't go down again,
    // so leaves visited after the limit is passed lose theirs too.
    const auto enterLeaf = [&](u32 number) {
        auto& leaf = nodes.first[number].leaf;
        if (leaf.blocks.count > groundLeft) return false;
        groundLeft -= leaf.blocks.count;
        colliders += m_colliders[number];
        keep(leaf.colliders, colliders <= MostColliders, "what stands in the way");
        return true;
    };
    // The result isn't needed: nothing has been entered yet, and a leaf's blocks can't outnumber
    // the block table, which is half of what is allowed.
    nodes.first->flags & 1 ? enterLeaf(0) : enterInner(0);
    while (!open.empty()) {
        CollNode& parent = nodes.first[open.back()];
        open.pop_back();
        for (u16& child : parent.inner.child) {
            if (child == NoChild) continue;
            const u32 number = child & ChildNumber;
            if (nodes.first[number].flags & 1 ? enterLeaf(number) : enterInner(number)) continue;
            child = NoChild;
            leaveOut("pieces of ground");
        }
    }
}

// Returns null if the ground can be used, else the reason for refusal. All nodes must go through
// passNode before passTree follows the links, because passTree uses child numbers as indices
// without testing them.
const char* LevelGate::passMesh() {
    const Table<LevelMesh> mesh = table(m_header.mesh, 1);
    if (!mesh.first) return "The level has no ground.";
    const LevelMesh& parts = *mesh.first;
    const Table<LevelBlock> blocks = table(parts.blocks, parts.blockCount <= MostBlocks ? parts.blockCount : 0);
    m_vertices = table(parts.vertices, parts.vertexCount, WordRole::Vertices);
    const Table<CollNode> nodes = table(parts.nodes, parts.nodeCount <= MostNodes ? parts.nodeCount : 0);
    if (!blocks.count || !m_vertices.count || !nodes.count) return "The ground of the level is damaged.";
    for (u32 i = 0; i < blocks.count; ++i) passBlock(blocks.first[i], i, m_vertices.count);
    m_colliders.resize(nodes.count);
    for (u32 i = 0; i < nodes.count; ++i) passNode(i, nodes, blocks);
    passTree(nodes, blocks.count);
    return nullptr;
}

void LevelGate::passInstances() {
    m_instances = table(m_header.instances, m_header.instanceCount <= MostEntries ? m_header.instanceCount : 0, WordRole::Instances);
    if (m_header.instanceCount && !m_instances.count) {
        m_header.instanceCount = 0;
        leaveOut("all objects");
    }
    // An object with a bad model stays in the table without a model, so that pointers to it and
    // the numbers of the others still hold. `live` is cleared because it leads to an Instance,
    // which doesn't exist yet while the file is being checked.
    for (u32 i = 0; i < m_instances.count; ++i) {
        InstanceDef& object = m_instances.first[i];
        object.live = nullptr;
        keep(object.model, m_models.pass(m_level.offsetOf(object.model.raw)), "objects");
    }
}

// True: the list leads only to objects of the level, and drawing them doesn't take too long. Many blocks share a list or the end of one, so words that already
// belong to a list aren't checked again.
bool LevelGate::isObjectList(ConsolePtr<ConsolePtr<InstanceDef>> list) {
    constexpr u32 OfAnyObject = 16;  // cost of an object without its model, in drawing commands
    // Walks forward to the 0 or to a word of a list accepted earlier, then backwards to add up the
    // costs, then claims the new words. A start that is already known skips both walks and is
    // judged by its stored cost.
    const u32 start = m_level.offsetOf(list.raw);
    u64 end = start;
    for (const ConsolePtr<InstanceDef>* entry; !m_roles.is(end, WordRole::LiveObjects); end += 4) {
        entry = m_level.at<ConsolePtr<InstanceDef>>(end);
        if (!entry || !m_roles.spend(1) || (entry->raw && !isEntry(m_instances, *entry))) return false;
        if (!entry->raw) break;
    }
    // If the walk met an earlier list, that list owns the word at `end`, whose cost is already
    // stored. Otherwise `end` is the closing 0, which is claimed too and has cost 0.
    const u32 ownEnd = m_roles.is(end, WordRole::LiveObjects) ? 0 : 4;
    m_drawCommands.resize(m_level.bytes.size() / 4 + 1);
    // Each word gets the cost of its own object plus the cost stored for the next word. With two
    // objects whose models cost 100 and 50, the words get 0 for the end, then 66, then 182.
    for (u64 at = end; at > start; at -= 4) {
        const InstanceDef* const object = m_level.find(*m_level.at<ConsolePtr<InstanceDef>>(at - 4));
        const u64 commands = u64(m_drawCommands[at / 4]) + OfAnyObject + m_models.commandsOf(m_level.offsetOf(object->model.raw));
        // Capped just above the limit: the value fits into 32 bits, and every list that runs into
        // this one is still recognised as too long.
        m_drawCommands[at / 4 - 1] = u32(std::min<u64>(commands, MostDrawCommands + 1));
    }
    return m_roles.claim(start, end + ownEnd - start, WordRole::LiveObjects) && m_drawCommands[start / 4] <= MostDrawCommands;
}

// One unsound model condemns the whole list. The header's count is replaced by the number of
// entries before the 0; if the list is refused, run sets the count to 0 afterwards.
bool LevelGate::isModelList() {
    const u32 start = m_level.offsetOf(m_header.models.raw);
    u64 at = start;
    for (; auto* const entry = m_level.at<ConsolePtr<ModelRecord>>(at); at += 4) {
        if (!entry->raw) break;
        if (!m_models.pass(m_level.offsetOf(entry->raw))) return false;
    }
    m_header.modelCount = u32((at - start) / 4);
    return m_level.at<u32>(at) && m_roles.claim(start, at + 4 - start, WordRole::Checked);
}

// Needs `m_vertices` from passMesh; without ground that table is empty and both kinds of moving
// vertices are dropped. Each count is set to 0 along with its pointer, so that a loop over the
// count doesn't start on a null pointer.
void LevelGate::passMovingVertices() {
    const auto leadToVertices = [&](const auto& records) {
        return std::all_of(records.first, records.first + records.count, [&](const auto& one) { return isEntry(m_vertices, one.vertex); });
    };
    const Table<AnimatedVertex> moving = table(m_header.animatedVertices, m_header.animatedVertexCount);
    keep(m_header.animatedVertices, moving.count && leadToVertices(moving), "moving vertices");
    if (!m_header.animatedVertices.raw) m_header.animatedVertexCount = 0;

    constexpr u32 Steps = 28;
    const Table<CycledVertex> cycled = table(m_header.cycledVertices, m_header.cycledVertexCount);
    const auto hasValues = [&](const CycledVertex& one) { return m_level.find(one.values, Steps) != nullptr; };
    const bool isSound = cycled.count && leadToVertices(cycled) && std::all_of(cycled.first, cycled.first + cycled.count, hasValues);
    keep(m_header.cycledVertices, isSound, "pulsing vertices");
    if (!m_header.cycledVertices.raw) m_header.cycledVertexCount = 0;
}

// The records lie one behind the other, each followed by four bytes for each frame. The chain ends
// with a word that holds the address of its own first record. A frame count of 0 or less is
// refused.
bool LevelGate::isTextureChain(ConsolePtr<AnimatedTexture> first) {
    const u32 start = m_level.offsetOf(first.raw);
    for (u64 at = start; const auto* const target = m_level.at<ConsolePtr<void>>(at);) {
        if (target->raw == first.raw) return m_roles.claim(start, at + 4 - start, WordRole::ShownTextures);
        const AnimatedTexture* const record = m_level.at<AnimatedTexture>(at);
        if (!record || record->frameCount <= 0) return false;
        at += sizeof *record + 4 * u64(record->frameCount);
    }
    return false;
}

// A count comes first, then the patterns, each followed by its sources and its sequence.
bool LevelGate::arePatterns(ConsolePtr<void> pointer) {
    struct Rect {
        i16 x, y, width, height;
    };
    struct Pattern {
        Rect to[2];
        i16 sequenceLength, frameShift, sourceCount, currentSource;
    };
    constexpr u32 OfAnyPattern = 64;
    u64 texels = 0;
    const u32 start = m_level.offsetOf(pointer.raw);
    const u32* const count = m_level.at<u32>(start);
    u64 at = start + u64(4);
    // A pattern takes 24 bytes, then 8 for each source, then one byte for each step of the
    // sequence, rounded up to a whole word. With 3 sources and 5 steps that is 24 + 24 + 8 = 56
    // bytes.
    for (u32 i = 0; count && i < *count; ++i) {
        const Pattern* const pattern = m_level.at<Pattern>(at);
        if (!pattern || pattern->sequenceLength < 0 || pattern->sourceCount < 0) return false;
        // A fixed share for each pattern, so that patterns without area also reach the limit: at
        // most 8192 of them fit into 1024 * 512 texels. Negative widths and heights count as 0 and
        // can't lower the sum.
        texels += OfAnyPattern;
        for (const Rect& to : pattern->to) texels += u64(std::max<i32>(to.width, 0)) * u64(std::max<i32>(to.height, 0));
        if (texels > MostPatternTexels) return false;
        at += sizeof *pattern + 8 * u64(pattern->sourceCount) + ((u64(pattern->sequenceLength) + 3) & ~u64(3));
    }
    return count && at <= m_level.bytes.size() && m_roles.claim(start, at - start, WordRole::Patterns);
}

// Works on a Skybox that SkyForm_Read makes from the file's own form, so the rest doesn't depend
// on how the file lays out its sky.
bool LevelGate::isSky(ConsolePtr<void> pointer) {
    const u32 offset = m_level.offsetOf(pointer.raw);
    const auto form = SkyForm_Find(m_level, offset);
    if (!form || !m_roles.claim(offset, SkyForm_Bytes(*form), WordRole::Checked)) return false;
    const Skybox sky = SkyForm_Read(m_level.at<u32>(offset), *form);
    u64 triangles = 0;
    for (const SkySector& sector : sky.sectors) triangles += sector.triangleCount;
    if (triangles > MostSkyTriangles) return false;
    // A sector without triangles passes, since its table has 0 records as announced. A damaged
    // sector also gives an empty table, but then the counts differ.
    const auto isClaimed = [&](const SkySector& sector) { return table(sector.triangles, sector.triangleCount).count == sector.triangleCount; };
    Level_SkyForm(m_header) = *form;
    if (!table(sky.vertices, sky.vertexCount).count || !std::ranges::all_of(sky.sectors, isClaimed)) return false;
    SkyGate_Pass(m_level, sky);
    return true;
}

void LevelGate::passWeather() {
    constexpr u32 DrawModes = 0xE1;  // the graphics unit's command for the draw mode, with which a valid Rain::drawMode begins
    constexpr i32 Most = 4096, MostShift = 11;
    Rain& rain = m_header.rain;
    // With amount and target both 0 there is no rain, and the other fields aren't looked at.
    const bool rains = rain.amount || rain.target;
    if (rains && (rain.amount < 0 || rain.amount > Most || rain.target < 0 || rain.target > Most || rain.drawMode >> 24 != DrawModes)) {
        rain = {};
        leaveOut("rain");
    }
    StarField& stars = m_header.stars;
    if (stars.count < 0 || stars.count > Most || stars.heightShift < 0 || stars.heightShift > MostShift) {
        stars = {};
        leaveOut("stars");
    }
}

void LevelGate::passCheckpoints() {
    constexpr u8 None = 255;
    // Links are bytes and 255 means none, so a level can have at most 255 checkpoints, numbered 0
    // to 254. With 40 checkpoints a link to number 40 becomes 255.
    const Table<Checkpoint> points = table(m_header.checkpoints, m_header.checkpointCount <= None ? m_header.checkpointCount : 0);
    if (m_header.checkpointCount && !points.count) leaveOut("checkpoints");
    m_header.checkpointCount = points.count;
    for (u32 i = 0; i < points.count; ++i)
        for (u8* const link : {&points.first[i].next, &points.first[i].otherNext, &points.first[i].previous, &points.first[i].otherPrevious})
            if (*link >= points.count) *link = None;
}

void LevelGate::passLanes() {
    constexpr u32 Lanes = 3;
    const Table<ConsolePtr<NavPath>> lanes = table(m_header.lanes, Lanes);
    keep(m_header.lanes, lanes.count, "lanes");
    // A lane that is missing or refused keeps 0 frames, which makes every branch to it invalid in
    // the last loop.
    u32 frames[Lanes] = {};
    NavFrame* first[Lanes] = {};
    for (u32 i = 0; i < lanes.count; ++i) {
        const NavPath* const path = m_level.find(lanes.first[i]);
        keep(lanes.first[i], path, "lanes");
        // Such a path keeps its pointer but counts as having no frames here.
        if (!path || path->magic != NavMagic || path->frameCount < 2) continue;
        first[i] = m_level.at<NavFrame>(m_level.offsetOf(lanes.first[i].raw) + u64(sizeof *path), u64(path->frameCount));
        const u64 size = sizeof *path + sizeof(NavFrame) * u64(path->frameCount);
        if (first[i] && m_roles.claim(m_level.offsetOf(lanes.first[i].raw), size, WordRole::Checked)) frames[i] = u32(path->frameCount);
        keep(lanes.first[i], frames[i], "lanes");
    }
    // A loop of its own, because a branch may lead to a later lane, whose number of frames is
    // known only after all lanes have been checked.
    for (u32 lane = 0; lane < Lanes; ++lane)
        for (u32 i = 0; i < frames[lane]; ++i) {
            u16& word = first[lane][i].branch;
            const NavBranch to = Nav_BranchOf(word);
            if (word < NavNoBranch && to.frame >= frames[to.lane]) word = 0xFFFF;
        }
}

GateVerdict LevelGate::run() {
    m_roles.claim(0, sizeof m_header, WordRole::Checked);
    // The program makes these lists itself, so an address from the file is of no use.
    m_header.visibility = nullptr;
    passInstances();
    if (const char* const refusal = passMesh()) {
        // A level to be driven on can't do without ground, so the pass stops here. Any other level
        // goes on without its mesh.
        if (m_isDriven) return {refusal, {}};
        keep(m_header.mesh, false, "ground");
        // passMesh may have found the vertices before it refused the blocks or nodes; clearing the
        // table keeps moving vertices from leading into the dropped mesh.
        m_vertices = {};
    }
    passCheckpoints();
    passLanes();
    WayGate_Pass(m_level, m_roles, m_verdict.leftOut);
    keep(m_header.models, m_header.models.raw && isModelList(), "list of models");
    if (!m_header.models.raw) m_header.modelCount = 0;
    keep(m_header.objects, m_header.objects.raw && isObjectList(m_header.objects), "list of objects");
    keep(m_header.background, m_models.pass(m_level.offsetOf(m_header.background.raw)), "background");
    keep(m_header.sky, m_header.sky.raw && isSky(m_header.sky), "sky");
    keep(m_header.horizon, m_level.find(m_header.horizon), "horizon");
    keep(m_header.translucentTexture, m_level.find(m_header.translucentTexture, 2), "translucent texture");
    keep(m_header.cycledBase, m_level.find(m_header.cycledBase), "pulsing vertices");
    // One bit for each vertex, rounded up to whole words: 40 vertices need 2 words. This comes
    // before passMovingVertices, which may set the count to 0.
    keep(m_header.cycledBits, m_level.find(m_header.cycledBits, (u64(m_header.cycledVertexCount) + 31) / 32), "pulsing vertices");
    keep(m_header.animatedTextures, m_header.animatedTextures.raw && isTextureChain(m_header.animatedTextures), "animated textures");
    keep(m_header.texturePatterns, m_header.texturePatterns.raw && arePatterns(m_header.texturePatterns), "texture patterns");
    passMovingVertices();
    IconGate_Pass(m_level, m_roles, m_header.icons);
    passWeather();
    // Asked last because the checks above draw on the same WordRoles. A worn-out one refuses the
    // level even if each bad part has been left out.
    if (m_roles.isWornOut()) m_verdict.refusal = "The level is damaged.";
    return m_verdict;
}
}  // namespace

// Mending one part may damage another part that overlaps the first, so the pass is repeated. True: the last pass has changed nothing.
template <class Pass> static bool isSettled(const LevelData& data, Pass&& pass) {
    // A sound file needs one pass, a mended one at least two, since the last pass must leave all
    // bytes as they were. If the eighth pass still changes something, or `pass` itself returns
    // false, the answer is false.
    constexpr int MostPasses = 8;
    for (int i = 0; i < MostPasses; ++i) {
        const std::vector<u8> before(data.bytes.begin(), data.bytes.end());
        if (!pass()) return false;
        if (std::equal(before.begin(), before.end(), data.bytes.begin())) return true;
    }
    return false;
}

GateVerdict LevelGate_Pass(const LevelData& level, bool isDriven) {
    const GateVerdict damaged{"The level is damaged.", {}};
    if (!level.header()) return damaged;
    GateVerdict verdict;
    // Names of left-out parts are gathered from all passes: a part that the first pass set to null
    // is no longer reported by the second. The refusal is that of the latest pass.
    const bool settled = isSettled(level, [&] {
        const GateVerdict found = LevelGate(level, isDriven).run();
        verdict.refusal = found.refusal;
        verdict.leftOut.insert(verdict.leftOut.end(), found.leftOut.begin(), found.leftOut.end());
        return !found.refusal;
    });
    // A refusal keeps its own text. Without one, a level that doesn't settle gets the general
    // verdict, with an empty list of left-out parts.
    return settled || verdict.refusal ? verdict : damaged;
}

// The model's record lies at offset 0, which `offsetOf` doesn't accept for a pointer, so the
// offset is given directly.
bool ModelGate_PassAlone(const LevelData& file) {
    return isSettled(file, [&] {
        WordRoles roles(file.bytes.size());
        return ModelGate(file, roles).pass(0);
    });
}

// A pack starts with the pointer to its icons; the list of models follows at offset 4 and ends
// with a 0.
static void passModels(const LevelData& pack, WordRoles& roles) {
    ModelGate gate(pack, roles);
    for (u64 at = 4; auto* const entry = pack.at<ConsolePtr<ModelRecord>>(at); at += 4) {
        if (!entry->raw) return;
        if (gate.pass(pack.offsetOf(entry->raw))) continue;
        ModelRecord* const model = pack.find(*entry);
        if (!model) {
            *entry = nullptr;  // a missing model ends the list
            return;
        }
        // The record can be reached but is unsound, so it stays as a model without any detail
        // levels. Removing its entry would end the list and hide the models behind it.
        model->lodCount = 0;
        model->lods = nullptr;
    }
    // Reached only if no 0 was found. The last word is given up for the end of the list, along
    // with the model it led to.
    if (auto* const last = pack.at<u32>(pack.bytes.size() - 4)) *last = 0;  // makes sure that the list ends within the file
}

void ModelGate_PassPack(const LevelData& file) {
    auto* const icons = file.at<ConsolePtr<IconHeader>>(0);
    if (!icons) return;
    // The pass itself can't fail, so a false result means that the pack was still changing after
    // the last pass.
    const bool settled = isSettled(file, [&] {
        WordRoles roles(file.bytes.size());
        passModels(file, roles);
        IconGate_Pass(file, roles, *icons);
        return true;
    });
    if (settled) return;
    *icons = nullptr;
    // Together with the null icon pointer this leaves a pack with no icons and an empty list of
    // models.
    if (auto* const first = file.at<u32>(4)) *first = 0;
}
