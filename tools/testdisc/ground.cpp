/*
 * Collects blocks of nine points and turns them into a level's mesh. `Ground::write` first sorts
 * the blocks into a search tree, because a leaf refers to a run of consecutive blocks, and so the
 * tree decides their order in the file. It then fills in the blocks, while `Vertices` merges equal
 * points and sums up their normals. The tree's nodes follow, with colliders in the leaves. The
 * vertices are written after the blocks, since a vertex gets its light from the triangles of all
 * blocks that share it.
 */
#include "ground.h"
#include "core/ids/geometry.h"
#include <array>
#include <map>
#include <optional>

namespace {
constexpr int LeafBlocks = 8;
constexpr u32 Animated = 1;  // bit in a texture's address that marks an `AnimatedTexture`
// `LeafChild` is combined with a node's index in the same 16 bits, so a tree must have fewer than
// 0x4000 nodes.
constexpr u16 LeafChild = 0x4000, NoChild = 0xFFFF, LeafFlag = 1, ClearWaterFlag = 2;

// order of a block's nine points in the file, as [down][across] of `GroundBlock::point`
constexpr int PointOrder[9][2] = {{0, 0}, {0, 2}, {2, 0}, {2, 2}, {0, 1}, {1, 0}, {1, 1}, {1, 2}, {2, 1}};
// Boxes, normals and shared vertices are all calculated from these converted points, so they match
// the coordinates in the file and not the finer ones of the block.
SVec3 pointOf(const GroundBlock& block, int vertex) { return toFile(block.point[PointOrder[vertex][0]][PointOrder[vertex][1]]); }

struct Triangle {
    int corner[3], scale;  // `corner`: indices in `PointOrder`; `scale`: index in `LevelBlock::normalScale`
};
// Two triangles fill each quarter of the block: 0 and 1 the upper left, 2 and 6 the upper right, 3
// and 7 the lower left, 4 and 5 the lower right. The order of the corners decides on which side
// the normal points out.
constexpr Triangle FineTriangles[] = {{{0, 4, 5}, 0}, {{4, 6, 5}, 1}, {{6, 4, 1}, 2}, {{5, 6, 2}, 3},
                                      {{8, 6, 7}, 4}, {{7, 3, 8}, 5}, {{1, 7, 6}, 6}, {{2, 6, 8}, 7}};
constexpr Triangle CoarseTriangles[] = {{{0, 1, 2}, 8}, {{1, 3, 2}, 9}};
// A coarse triangle has edges twice as long as a fine one, so its cross product is four times as
// large. Shifting it right by 2 brings both to the same size, and one `normalShift` can serve the
// whole block.
constexpr int FineShift = 0, CoarseShift = 2;

// The game calculates a triangle's normal from two edges, `normalScale` and `normalShift`. The normal's length should be 4096.
using Cross = std::array<i64, 3>;
// The product is (c - a) x (b - a). For a floor with b towards +x and c towards +z it points to
// +y, so the normal of a block seen from above points up.
Cross crossOf(const SVec3& a, const SVec3& b, const SVec3& c) {
    const i64 d[3] = {c.x - a.x, c.y - a.y, c.z - a.z}, e[3] = {b.x - a.x, b.y - a.y, b.z - a.z};
    return {d[1] * e[2] - d[2] * e[1], d[2] * e[0] - d[0] * e[2], d[0] * e[1] - d[1] * e[0]};
}
Cross crossOf(const GroundBlock& block, const Triangle& t) {
    return crossOf(pointOf(block, t.corner[0]), pointOf(block, t.corner[1]), pointOf(block, t.corner[2]));
}
// Repeats the calculation with whole numbers, including the bits that the shift drops from each
// component, and tells how far the resulting length is from 4096.
double lengthError(const Cross& cross, i64 scale, int shift) {
    double sum = 0;
    for (i64 c : cross) sum += double((c * scale) >> shift) * double((c * scale) >> shift);
    return std::abs(std::sqrt(sum) - 4096);
}
// Returns nothing if the scale doesn't fit into 16 bits with this shift. A fine triangle with two
// edges of 128 units at a right angle has a cross product of length 16384: shift 18 would need
// 65536 and shift 17 needs 32768, both too large, but shift 16 gives 16384.
std::optional<i16> scaleFor(Cross cross, int firstShift, int shift) {
    double size = 0;
    for (i64& c : cross) c >>= firstShift, size += double(c) * double(c);
    if (size == 0) return i16(0);  // the game skips a triangle without area
    const i64 scale = i64(4096. * double(1 << shift) / std::sqrt(size));
    // The limit is one lower than the largest i16, because `scale + 1` is a candidate too.
    if (scale >= 32767) return {};
    return i16(lengthError(cross, scale, shift) <= lengthError(cross, scale + 1, shift) ? scale : scale + 1);
}
void setNormals(LevelBlock& out, const GroundBlock& block) {
    // A larger shift gives larger and therefore more exact scales. All ten triangles share the
    // shift, so the smallest triangle with an area decides, and each attempt overwrites the scales
    // of the one before.
    for (int shift = 18; shift > 0; --shift) {  // with a larger shift, the game's calculation could exceed 32 bits
        bool fits = true;
        const auto set = [&](const Triangle& t, int firstShift) {
            const std::optional<i16> scale = scaleFor(crossOf(block, t), firstShift, shift);
            fits = fits && scale;
            out.normalScale[t.scale] = scale.value_or(0);
        };
        for (const Triangle& t : FineTriangles) set(t, FineShift);
        for (const Triangle& t : CoarseTriangles) set(t, CoarseShift);
        out.normalShift = u8(shift);
        if (fits) return;
    }
    throw std::runtime_error("a ground block is too small");
}

// Gives the blocks' points their numbers in the vertex list. Call `add` for all blocks before
// `write`, because each further block can still change the normals of vertices that it shares.
class Vertices {
public:
    explicit Vertices(const Theme& theme) : m_theme(theme) {}

    void add(const GroundBlock& block, u16 (&out)[9]) {
        for (int i = 0; i < 9; ++i) out[i] = index(pointOf(block, i), block.flags & ids::QuadFlag::Wall);
        for (const Triangle& t : FineTriangles) {
            const Cross cross = crossOf(block, t);
            // The cross products are added without scaling them to length 1, so a large triangle
            // counts more in the vertex's normal than a small one.
            for (int corner : t.corner) m_normals[out[corner]] = m_normals[out[corner]] + Vec{double(cross[0]), double(cross[1]), double(cross[2])};
        }
    }
    // Vertices of clear water have the texture's coordinates in place of a second colour.
    void stretchTexture(const u16 (&points)[9], const TextureLayout& texture) {
        for (int i = 0; i < 9; ++i) {
            const auto& [down, across] = PointOrder[i];
            // The texture runs from the block's edge to its middle and back again. Points on an
            // edge get `u0` or `v0`, so neighbouring blocks agree about the vertices they share.
            // `u` is in the lowest byte and `v` in the next one.
            m_textured[points[i]] = u32(across == 1 ? texture.u3 : texture.u0) | u32(down == 1 ? texture.v3 : texture.v0) << 8;
        }
    }
    At<LevelVertex> write(Payload& payload) const {
        std::vector<LevelVertex> out;
        for (std::size_t i = 0; i < m_positions.size(); ++i) {
            const u32 colour = light(m_positions[i], m_normals[i]);
            const auto textured = m_textured.find(u16(i));
            out.push_back({m_positions[i], 0, colour, textured == m_textured.end() ? colour : textured->second});
        }
        return payload.addAll(out);
    }
    std::size_t count() const { return m_positions.size(); }

private:
    // blocks with `QuadFlag::Wall` share vertices only with one another, because their light differs from that of floors
    u16 index(const SVec3& p, bool wall) {
        const auto [found, fresh] = m_places.try_emplace({p.x, p.y, p.z, wall}, u16(m_positions.size()));
        if (fresh) {
            // This runs before the new position is stored, so 65534 is the highest number given
            // out, and the 16 bits of a block's vertex number can't wrap around.
            if (m_positions.size() > 0xFFFE) throw std::runtime_error("a level has too many vertices");
            m_positions.push_back(p);
            m_normals.push_back({});
        }
        return found->second;
    }
    u32 light(const SVec3& at, const Vec& normal) const {
        constexpr Vec Sun{0.38, 0.82, 0.42};
        constexpr float Neutral = 0.502f;  // light that leaves a texture's colours unchanged
        // The lower limit of 1 avoids a division by zero where the normals cancel out or the
        // triangles have no area. Below, the division by `Sun.y` gives a level floor exactly 1,
        // the full `sun` colour; points that face away from the sun get 0 and so the `shade`
        // colour.
        const double size = std::max(length(normal), 1.), facing = std::max(0., dot(normal, Sun) / size);
        // Varies the brightness between 0.92 and 1.08. The pattern depends only on the position,
        // in cells of 8 units, so vertices of a wall and a floor at the same place get the same
        // factor.
        const float patch = 0.92f + 0.16f * float(Noise_Hash(u32(at.x / 8), u32(at.z / 8), 3) & 255) / 255;
        return Colour_Word(mix(m_theme.shade, m_theme.sun, float(facing / Sun.y)) * (Neutral * patch)) & 0xFFFFFF;
    }

    const Theme& m_theme;
    std::map<std::array<int, 4>, u16> m_places;
    std::vector<SVec3> m_positions;
    std::vector<Vec> m_normals;
    std::map<u16, u32> m_textured;
};

// `block` points into the vector in `Ground`, so no block may be added while these records are in
// use.
struct Placed {
    const GroundBlock* block;
    SVec3 low, high;
};
void widen(SVec3& low, SVec3& high, const SVec3& a, const SVec3& b) {
    low = {std::min(low.x, a.x), std::min(low.y, a.y), std::min(low.z, a.z)};
    high = {std::max(high.x, b.x), std::max(high.y, b.y), std::max(high.z, b.z)};
}
Placed place(const GroundBlock& block) {
    Placed out{&block, pointOf(block, 0), pointOf(block, 0)};
    for (int i = 1; i < 9; ++i) widen(out.low, out.high, pointOf(block, i), pointOf(block, i));
    return out;
}

// Nodes are numbered in the order in which `grow` enters them, so the root is node 0. `order`
// receives the blocks leaf by leaf, and a leaf's blocks are therefore consecutive in the file.
struct Tree {
    bool isUndivided;
    std::vector<CollNode> nodes;
    std::vector<std::size_t> firstBlocks;  // for each node the index in `order` of its first block; 0 for inner nodes
    std::vector<Placed> order;

    // Sorts `blocks` in place and returns the node's number, with `LeafChild` for a leaf. The span
    // must not be empty, because the box starts from the first block. With 20 solid blocks the
    // halves have 10 and the quarters 5 blocks, which makes four leaves and three inner nodes.
    u16 grow(std::span<Placed> blocks) {
        const std::size_t me = nodes.size();
        nodes.emplace_back();
        firstBlocks.push_back(0);
        CollNode node{};
        node.boxMin = blocks.front().low, node.boxMax = blocks.front().high;
        for (const Placed& p : blocks) widen(node.boxMin, node.boxMax, p.low, p.high);
        // Solid blocks come first and clear water last. Where both occur, the node is divided at
        // that border regardless of its size, so a leaf has only one kind, except in an undivided
        // tree, where a single solid block makes the leaf count as solid.
        const auto firstClear = std::stable_partition(blocks.begin(), blocks.end(), [](const Placed& p) { return !p.block->clear; });
        const std::size_t solid = std::size_t(firstClear - blocks.begin());
        const bool mixed = solid && solid < blocks.size();
        if (isUndivided || (!mixed && blocks.size() <= LeafBlocks)) {
            node.flags = solid ? LeafFlag : LeafFlag | ClearWaterFlag;
            node.leaf.blocks.count = u32(blocks.size());
            firstBlocks[me] = order.size();
            order.insert(order.end(), blocks.begin(), blocks.end());
            nodes[me] = node;
            return u16(me | LeafChild);
        }
        const bool alongX = node.boxMax.x - node.boxMin.x >= node.boxMax.z - node.boxMin.z;
        if (!mixed)
            std::stable_sort(blocks.begin(), blocks.end(), [alongX](const Placed& a, const Placed& b) {
                // The sum of low and high is twice the block's centre, which is enough for a
                // comparison.
                return alongX ? a.low.x + a.high.x < b.low.x + b.high.x : a.low.z + a.high.z < b.low.z + b.high.z;
            });
        node.inner.child[0] = node.inner.child[1] = NoChild;
        const std::size_t half = mixed ? solid : blocks.size() / 2;
        if (half) node.inner.child[0] = grow(blocks.first(half));
        node.inner.child[1] = grow(blocks.subspan(half));
        // The node is stored by index only now, because the calls for the children enlarge `nodes`
        // and would invalidate a reference to its element.
        nodes[me] = node;
        return u16(me);
    }
};
// Reverses the order within each group of 32: block 0 gets place 31, block 31 gets 0, and block 32
// gets 63.
u16 visibilityPlace(std::size_t index) { return u16((index & ~std::size_t(31)) | (31 - (index & 31))); }

constexpr u8 OwnedCollider = 0x80;  // the collider only counts while the object's instance has a bit of `InstanceFlag::VisibleMask`
constexpr u8 PlatformCollider = 7;
// Boxes that only touch also meet, so an object on the border of two leaves is listed in both.
bool meets(const CollNode& node, const InstanceCollider& c) {
    return node.boxMin.x <= c.boxMax.x && c.boxMin.x <= node.boxMax.x && node.boxMin.y <= c.boxMax.y && c.boxMin.y <= node.boxMax.y &&
           node.boxMin.z <= c.boxMax.z && c.boxMin.z <= node.boxMax.z;
}
// `at` is the middle of the box, which reaches `height` both up and down and so is twice as high.
InstanceCollider colliderOf(const Ground::Touchable& object) {
    InstanceCollider out{};
    out.flags = OwnedCollider;
    out.kind = object.platform ? PlatformCollider : 0;
    out.centre = toFile(object.at);
    out.radius = i16(object.radius);
    out.boxMin = toFile(object.at - Vec{object.radius, object.height, object.radius});
    out.boxMax = toFile(object.at + Vec{object.radius, object.height, object.radius});
    return out;
}
// Gives a leaf its own list of the objects that reach into its box; an object may thus have a
// record in several leaves. `owners` runs parallel to `here`, because the owners can only be
// linked once the records have their place in the payload.
void addColliders(Payload& payload, At<CollNode> node, const std::vector<Ground::Touchable>& objects) {
    std::vector<InstanceCollider> here;
    std::vector<At<InstanceDef>> owners;
    for (const Ground::Touchable& object : objects)
        if (const InstanceCollider collider = colliderOf(object); meets(payload[node], collider)) {
            here.push_back(collider);
            owners.push_back(object.owner);
        }
    if (here.empty()) return;
    here.push_back({});  // an empty record ends the list
    const At<InstanceCollider> list = payload.addAll(here);
    for (std::size_t i = 0; i < owners.size(); ++i) payload.link(payload[list + i].owner, owners[i]);
    payload.link(payload[node].leaf.colliders, list);
}

At<TextureLayout> addLayout(Payload& payload, const LevelTextures& textures, Surface surface) {
    TextureLayout layout = textures.layouts[std::size_t(surface.material)];
    if (surface.mirrored) {
        std::swap(layout.u0, layout.u1);
        std::swap(layout.u2, layout.u3);
    }
    return payload.addAll(std::vector<TextureLayout>(4, layout));  // the game chooses one of four layouts by distance; here they are equal
}
}  // namespace

bool GroundBlock::isWater() const {
    // One quarter with another material is enough to make the block count as ground.
    return std::all_of(&surface[0][0], &surface[0][0] + 4, [](const Surface& s) { return s.material == Material::Water; });
}

Ground::Written Ground::write(Payload& payload, const LevelTextures& textures, At<AnimatedTexture> water, const Theme& theme,
                              const std::vector<Touchable>& objects, bool isUndivided) {
    std::vector<Placed> placed;
    for (const GroundBlock& block : m_blocks) placed.push_back(place(block));
    Tree tree{isUndivided, {}, {}, {}};
    tree.grow(placed);

    Vertices vertices(theme);
    std::map<std::pair<Material, bool>, At<TextureLayout>> layouts;
    const auto layoutOf = [&](Surface s) {
        // Each pair of material and mirroring is written once, at its first use, and later blocks
        // link to the same layouts.
        const auto [found, fresh] = layouts.try_emplace({s.material, s.mirrored});
        if (fresh) found->second = addLayout(payload, textures, s);
        return found->second;
    };
    const At<LevelBlock> blocks = payload.reserve<LevelBlock>(tree.order.size());
    std::map<std::size_t, bool> onlyWater;
    for (std::size_t i = 0; i < tree.order.size(); ++i) {
        const auto& [source, low, high] = tree.order[i];
        LevelBlock& out = payload[blocks + i];
        vertices.add(*source, out.vertex);
        if (source->clear) vertices.stretchTexture(out.vertex, textures.layouts[std::size_t(Material::Water)]);
        const bool isWater = source->isWater();
        // A vertex stays true only while every block that uses it is water; one other block makes
        // it false for good, in either order. The right side is evaluated before
        // `onlyWater[vertex]` on the left creates the entry, so `contains` still recognises a new
        // vertex.
        for (u16 vertex : out.vertex) onlyWater[vertex] = isWater && (!onlyWater.contains(vertex) || onlyWater[vertex]);
        out.quadFlags = u16(source->flags | (isWater ? ids::QuadFlag::Water : 0));
        out.boxMin = low, out.boxMax = high;
        out.terrain = source->terrain;
        out.checkpoint = source->checkpoint;
        std::fill(out.depthBias, out.depthBias + 4, source->depthBias);
        out.visibility = visibilityPlace(i);
        setNormals(out, *source);
        for (int q = 0; q < 4; ++q) {
            const Surface surface = source->surface[q / 2][q % 2];
            // An unseen quarter keeps its empty texture pointer. The first visible quarter
            // supplies the far texture for the whole block, and for water that is a plain layout,
            // not the animated one.
            if (surface.material == Unseen.material) continue;
            if (!out.farTexture) payload.link(out.farTexture, layoutOf(surface));
            surface.material == Material::Water ? payload.link(out.texture[q], At<AnimatedTexture>{water.offset | Animated})
                                                : payload.link(out.texture[q], layoutOf(surface));
        }
    }
    const At<CollNode> nodes = payload.addAll(tree.nodes);
    // `firstBlocks` has a meaning only for leaves, so inner nodes are skipped; their children are
    // already numbers and need no link.
    for (std::size_t i = 0; i < tree.nodes.size(); ++i) {
        if (!(tree.nodes[i].flags & LeafFlag)) continue;
        payload.link(payload[nodes + i].leaf.blocks.first, blocks + tree.firstBlocks[i]);
        addColliders(payload, nodes + i, objects);
    }

    const At<LevelVertex> points = vertices.write(payload);
    const At<LevelMesh> mesh = payload.reserve<LevelMesh>();
    payload[mesh].blockCount = u32(tree.order.size());
    payload[mesh].vertexCount = u32(vertices.count());
    payload[mesh].nodeCount = u32(tree.nodes.size());
    payload.link(payload[mesh].blocks, blocks);
    payload.link(payload[mesh].vertices, points);
    payload.link(payload[mesh].nodes, nodes);
    Written out{mesh, {}};
    for (const auto& [vertex, isWater] : onlyWater)
        if (isWater) out.waterVertices.push_back(vertex);
    return out;
}

void Ground::addWall(const Vec& start, const Vec& middle, const Vec& end, double height, Surface upper, Surface lower, u32 flags) {
    GroundBlock block;
    const Vec foot[3] = {start, middle, end};
    // Row 0 is the top edge and row 2 the foot: a height of 400 gives rows at 400, 200 and 0 above
    // the three points.
    for (int down = 0; down < 3; ++down)
        for (int across = 0; across < 3; ++across) block.point[down][across] = foot[across] + Vec{0, height * (2 - down) / 2, 0};
    block.surface[0][0] = block.surface[0][1] = upper;
    block.surface[1][0] = block.surface[1][1] = lower;
    block.flags = flags;
    add(block);
}

void Ground::addField(const Vec& low, const Vec& high, double blockSize, Surface surface, u32 flags, const std::function<u8(const Vec&)>& checkpointOf) {
    // Only `low.y` sets the height. Blocks keep their full size, so the last one can reach beyond
    // `high`: a width of 1000 with blocks of 400 gives starts at 0, 400 and 800, and an end at
    // 1200.
    for (double z = low.z; z < high.z; z += blockSize)
        for (double x = low.x; x < high.x; x += blockSize) {
            GroundBlock block;
            for (int down = 0; down < 3; ++down)
                for (int across = 0; across < 3; ++across) block.point[down][across] = {x + blockSize * across / 2, low.y, z + blockSize * down / 2};
            for (auto& row : block.surface) row[0] = row[1] = surface;
            block.flags = flags;
            block.checkpoint = checkpointOf(block.point[1][1]);
            add(block);
        }
}

void Ground::addFence(const Vec& low, const Vec& high, double blockSize, double height, Surface surface, u32 flags) {
    const auto side = [&](const Vec& from, const Vec& to) {
        // Here the blocks are stretched to fill the side: 1000 units with a block size of 400 give
        // two blocks of 500. A side shorter than `blockSize` gets no wall.
        const int count = int(length(to - from) / blockSize);
        for (int i = 0; i < count; ++i)
            addWall(mix(from, to, double(i) / count), mix(from, to, (i + 0.5) / count), mix(from, to, (i + 1.) / count), height, surface, {Material::WallFoot},
                    flags);
    };
    const Vec a{low.x, low.y, low.z}, b{high.x, low.y, low.z}, c{high.x, low.y, high.z}, d{low.x, low.y, high.z};
    side(a, b), side(b, c), side(c, d), side(d, a);  // each wall goes from left to right, seen from inside
}
